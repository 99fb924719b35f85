/*
 * Turns a script with its title page, header, footer, breakdown and revisions into the XML text of
 * a Final Draft file. The constructor of FinalDraftWriter first settles what the parts of the file
 * must agree on: the numbers of revisions and taggings, and the formats of elements. After that,
 * write goes through the paragraphs in order, and runs looks up styles, colours and numbers for
 * their text there. The revision sets and element settings come from the same values, so a number
 * or a missing style in a run can be understood from them.
 */
import type { Category } from '#domain/breakdown'
import { isRevisionColor } from '#domain/document/colors'
import { buildDocumentFormat, effectiveFormat } from '#domain/document/document-format'
import { capsKinds } from '#domain/document/elements'
import { richTextOf, richtextKeys } from '#domain/document/paragraph'
import { paragraphsOfOrder } from '#domain/document/queries'
import { emptyRichText, richTextRuns, subRichText } from '#domain/document/rich-text'
import { formatSceneNumber } from '#domain/document/scene-number'
import type { Attributes, Document, DocumentFormat, ElementFormat, Paragraph, RichText } from '#domain/document/types'
import { type RevisionEntry, type RevisionOrder, revisionEntries } from '#domain/history/revision-order'
import type { Id } from '#domain/ids'
import { headerCells } from '#domain/layout/header-footer'
import { papers } from '#domain/layout/papers'
import type { TitleBlock } from '../title-block'
import { element, writeXml, type XmlElement } from '../xml'
import { type CellTexts, writeCells } from './page-cells'
import { WrittenTags } from './tags'
import {
  inches,
  inchesFromEdge,
  revisionPapers,
  styleFlags,
  styleMarks,
  typeNames,
  writtenHighlight,
  writtenTextColor,
} from './terms'
import { writeTitlePage } from './title-page'

/**
 * Only the document must be there. Without a title page an empty one is still written; without an
 * order of revisions there are no revision sets, whatever colours the text names.
 */
export interface FinalDraftExport {
  document: Document
  titlePage?: TitleBlock
  header?: CellTexts
  footer?: CellTexts
  /** The script's revisions: text that is marked as changed in one of them names it. */
  revisions?: RevisionOrder
  /** The colour of the one that is being written; the first unless said otherwise. */
  activeColor?: string
  /** Of the project's breakdown; what is tagged in them goes along. */
  categories?: readonly Category[]
  /** How changed text is marked there; without it by a star and the colour of its revision. */
  marks?: { stars: boolean; colors: 'by-revision' | 'by-blue' | 'none' }
}

const yesNo = (value: unknown) => (value ? 'Yes' : 'No')
const capitalized = (text: string) => text[0]!.toUpperCase() + text.slice(1)

/** What a paragraph or an element says of its place; only what is there. */
function measures(format: ElementFormat, fallbackWidth = 60) {
  const { align, firstIndent, indent, width, spaceBefore, lineHeight, newPage } = format
  // Indent and width are in cells of a tenth of an inch, but both sides are written as distances
  // from the paper's edge: indent 10 and width 35 give LeftIndent 2.50 and RightIndent 6.00. For
  // the right side a missing indent counts as 0 and a missing width as the fallback. One line of
  // spaceBefore is 12 points.
  return {
    Alignment: align && capitalized(align),
    FirstIndent: firstIndent === undefined ? undefined : inches(firstIndent),
    LeftIndent: indent === undefined ? undefined : inchesFromEdge(indent),
    RightIndent:
      indent === undefined && width === undefined
        ? undefined
        : inchesFromEdge((indent ?? 0) + (width ?? fallbackWidth)),
    SpaceBefore: spaceBefore === undefined ? undefined : spaceBefore * 12,
    Spacing: lineHeight,
    StartsNewPage: newPage === undefined ? undefined : yesNo(newPage),
  }
}

const usualMeasures = {
  Alignment: 'Left',
  FirstIndent: '0.00',
  Leading: 'Regular',
  LeftIndent: '1.50',
  RightIndent: '7.50',
  SpaceBefore: 0,
  Spacing: 1,
  StartsNewPage: 'No',
}

/**
 * Spread over usualMeasures, a key that is there but undefined would wipe out the usual value, so
 * such keys go; 0 and '' stay.
 */
const given = <T extends object>(values: T): Partial<T> =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as Partial<T>

type StyleName = keyof typeof styleMarks
/**
 * A run's styles are joined in this order, as in "Bold+AllCaps"; element settings go by the order
 * of styleFlags, where AllCaps comes first.
 */
const names = Object.keys(styleMarks) as StyleName[]

const stylesOfFormat = (format: ElementFormat): StyleName[] => names.filter((name) => format[styleFlags[name]])
const stylesOfText = (attrs: Attributes): StyleName[] => names.filter((name) => attrs[styleMarks[name]])

/** Each revision's number: the one that it came with, else its place or the next that is free. */
function revisionNumbers(entries: readonly RevisionEntry[]): Map<Id, string> {
  // The numbers that came with a file are all reserved before a new one is handed out, so that
  // none is given twice by this: entries with '3', none and none get 3, 2 and 4.
  const taken = new Set(entries.map(({ fdxId }) => fdxId))
  const free = (number: number): string => {
    if (taken.has(String(number))) return free(number + 1)
    taken.add(String(number))
    return String(number)
  }
  return new Map(entries.map(({ id, fdxId }, index) => [id, fdxId ?? free(index + 1)]))
}

/** The colours of all revisions that a text names. */
function writtenColors({ paragraphs }: Document): Set<string> {
  // Both whole paragraphs and single ranges can name a revision. Deleted paragraphs are looked at
  // too, so a colour found only there still counts.
  const found = new Set<string>()
  for (const paragraph of Object.values(paragraphs)) {
    if (paragraph.insRevision) found.add(paragraph.insRevision)
    for (const field of richtextKeys(paragraph))
      for (const { attrs } of richTextOf(paragraph, field)?.ranges ?? [])
        if (attrs['ins-revision']) found.add(attrs['ins-revision'])
  }
  return found
}

/** A script goes on behind the last revision of its order, and none may go without a name there but white pages. */
function withWritten(entries: readonly RevisionEntry[], colors: Iterable<string | undefined>): RevisionEntry[] {
  // With blue in the order and pink in the text, an entry with "pink" as id and colour and the
  // label "Pink Rev." goes to the end, where it doesn't move the places of the others. White is
  // taken as known and so is never added.
  const known = new Set(['white', ...entries.map(({ color }) => color)])
  const missing = [...new Set(colors)].filter((color) => isRevisionColor(color) && !known.has(color))
  return [...entries, ...missing.map((color) => ({ id: color!, color: color!, label: `${capitalized(color!)} Rev.` }))]
}

class FinalDraftWriter {
  private readonly format: DocumentFormat
  private readonly revisionNumbers: ReadonlyMap<Id, string>
  /**
   * For text that names its revision by colour. Revisions without a colour are not in it, and of
   * two with the same colour the later one counts.
   */
  private readonly numbersByColor: ReadonlyMap<string, string>
  private readonly numbers: ReadonlySet<string>
  private readonly tags: WrittenTags
  private readonly revisions: readonly RevisionEntry[]

  /**
   * The order of steps counts: numbers are given to the finished list of revisions, and both
   * lookups are made from these numbers.
   */
  constructor(private readonly source: FinalDraftExport) {
    this.tags = new WrittenTags(source.document, source.categories)
    this.format = buildDocumentFormat('velmorapro', source.document)
    this.revisions = this.readRevisions()
    this.revisionNumbers = revisionNumbers(this.revisions)
    this.numbers = new Set(this.revisionNumbers.values())
    this.numbersByColor = new Map(
      this.revisions.flatMap(({ id, color }) => (color ? [[color, this.revisionNumbers.get(id)!] as const] : [])),
    )
  }

  write(): XmlElement {
    const { document, header, footer, titlePage = {} } = this.source
    // A beat is written twice under one id, as a list item with its text and as a card on the
    // board. Cards lie four to a row: the sixth, with index 5, is at X 20 + 260 × 1 = 280 and Y 20
    // + 120 × 1 = 140.
    const beats = paragraphsOfOrder({ document }, ['document', 'outline', 'beats'])
    return element('FinalDraft', { DocumentType: 'Script', Template: 'No', Version: 6 }, [
      writeTitlePage(titlePage),
      element(
        'HeaderAndFooter',
        {
          FooterFirstPage: 'Yes',
          FooterVisible: yesNo(footer),
          HeaderFirstPage: 'No',
          HeaderVisible: 'Yes',
          StartingPage: 1,
        },
        [writeCells('Header', headerCells(header)), writeCells('Footer', footer)],
      ),
      element(
        'Content',
        {},
        paragraphsOfOrder({ document })
          .filter(({ del }) => !del)
          .map((paragraph) => this.paragraph(paragraph)),
      ),
      ...this.tags.write(),
      this.pageLayout(),
      ...(this.revisionNumbers.size ? [this.revisionSets()] : []),
      ...this.elementSettings(),
      element(
        'ListItems',
        {},
        beats.map(({ id, title, content }) =>
          element('ListItem', { Color: '#FFFFFFFFFFFF', Id: id, Title: title?.text ?? '', Type: 'Beat' }, [
            element('Content', {}, [
              element('Paragraph', { ...usualMeasures, LeftIndent: '0.00', RightIndent: '3.21' }, [
                element(
                  'Text',
                  {
                    AdornmentStyle: 0,
                    Background: '#FFFFFFFFFFFF',
                    Color: '#000000000000',
                    Font: 'Arial',
                    RevisionID: 0,
                    Size: 12,
                    Style: '',
                  },
                  [content?.text ?? ''],
                ),
              ]),
            ]),
          ]),
        ),
      ),
      element('DisplayBoards', {}, [
        element('DisplayBoard', { Height: 55, Origin: '0,0', Type: 'StoryMap', Width: 2032, Zoom: '100.000' }),
        element(
          'DisplayBoard',
          { Height: 10000, Origin: '0,0', Type: 'Beat', Width: 24000, Zoom: '100.000' },
          beats.map(({ id }, index) =>
            element('DisplayItem', {
              Height: 100,
              Id: id,
              Width: 240,
              X: 20 + 260 * (index % 4),
              Y: 20 + 120 * Math.floor(index / 4),
            }),
          ),
        ),
      ]),
    ])
  }

  /** Other programs have no revision for white pages unless their file says so. */
  private readRevisions(): RevisionEntry[] {
    const { revisions, activeColor, document } = this.source
    const [first, ...others] = revisions ? revisionEntries(revisions) : []
    if (!first) return []
    // A first revision without a number from a file is dropped if a later one has such a number:
    // with blue as '1' behind it, only blue stays. Where none has a number, all stay and are
    // counted from 1.
    const named = first.fdxId === undefined && others.some(({ fdxId }) => fdxId) ? others : [first, ...others]
    return withWritten(named, [activeColor, ...writtenColors(document)])
  }

  private activeSet(): string | undefined {
    const { activeColor = '', revisions } = this.source
    const [first] = this.numbers
    // The colour in work goes first, then the set that the order itself has as active, then the
    // first number; without any of these there is no active set.
    return this.numbersByColor.get(activeColor) ?? revisions?.fdxActive ?? first
  }

  private typeOf(kind: string): string {
    // Paragraphs and element settings both get their Type here, so that a paragraph finds the
    // settings of its element.
    return typeNames[kind] ?? this.source.document.customElements?.[kind]?.label ?? 'Action'
  }

  private runs(
    content: RichText | undefined,
    kind: string,
    { format: own = {}, ...paragraph }: Partial<Paragraph> = {},
  ): XmlElement[] {
    // The element alone gives usual; the paragraph's own format on top of it gives whole. A run
    // adds its marks to whole and is then compared with usual. If a run of a bold element ends up
    // with no style at all, Style is an empty string, since undefined would stand for the
    // element's bold.
    const below = this.format.elements[kind] ?? this.format.defaultElement
    const whole = stylesOfFormat(effectiveFormat({ format: own }, below))
    const usual = stylesOfFormat(below)
    return richTextRuns(content ?? emptyRichText).flatMap(({ text, attrs }) => {
      if (attrs.del) return []
      const styles = names.filter((name) => whole.includes(name) || stylesOfText(attrs).includes(name))
      // A run says its styles where they aren't the element's; capitals are written as such.
      const differs = styles.some((name) => !usual.includes(name)) || usual.some((name) => !styles.includes(name))
      // Kinds in capsKinds are written in capitals too, even if the run has no AllCaps among its
      // styles.
      const written = styles.includes('AllCaps') || capsKinds.has(kind) ? text.toUpperCase() : text
      return element(
        'Text',
        {
          Background: writtenHighlight(attrs.highlight),
          Color: writtenTextColor(attrs['text-color']),
          RevisionID: this.revisionOf(attrs, paragraph),
          Style: differs ? styles.join('+') : undefined,
          TagNumber: this.tags.numberOf(attrs['production-tagging']),
        },
        [written],
      )
    })
  }

  /** What was written here has the revision in work, unless it says another one; the rest has the number that it came with. */
  private revisionOf(attrs: Attributes, { ins, insRevision }: Partial<Paragraph>): string | undefined {
    const [written, filed] = [attrs['ins-revision'] ?? insRevision, attrs['fdx-revision']]
    // A named colour that has no number, such as white without a revision of its own, ends here
    // with none and doesn't fall through to the active set.
    if (written) return this.numbersByColor.get(written)
    if (attrs.ins || ins) return this.activeSet()
    // A number from a file holds only while a revision here still has it; otherwise the run would
    // point at a set that isn't written. Then the colour of the revised mark is tried.
    return filed && this.numbers.has(filed) ? filed : this.numbersByColor.get(attrs['revised-mark'] ?? '')
  }

  private paragraph(paragraph: Paragraph): XmlElement {
    const { id, kind, content, format = {}, sceneNumber, fdxId } = paragraph
    const name = typeof fdxId === 'string' ? fdxId : id
    if (kind === 'dual') return element('Paragraph', { id: name }, [this.dualDialogue(paragraph)])
    const number = sceneNumber ? formatSceneNumber(sceneNumber) : ''
    return element(
      'Paragraph',
      { Type: this.typeOf(kind), Number: number || undefined, id: name, ...given(measures(format)) },
      this.runs(content, kind, paragraph),
    )
  }

  /**
   * The left speech comes first and then the right, and the second character cue is what shows
   * where that begins. Insertion marks belong to the paragraph as a whole, so they are handed on
   * to the runs of both.
   */
  private dualDialogue({ character, content, rightCharacter, rightContent, ins, insRevision }: Paragraph): XmlElement {
    const change = { ins, insRevision }
    const speech = (cue: RichText | undefined, text: RichText = emptyRichText) => {
      const cueRuns = this.runs(cue, 'character', change)
      const lines: XmlElement[] = [element('Paragraph', { Type: typeNames['character'] }, cueRuns)]
      let start = 0
      for (const line of text.text.split('\n')) {
        // The whole line must be in parentheses, spaces around them aside; "(softly) Go on." stays
        // dialogue.
        const kind = /^\s*\(.*\)\s*$/.test(line) ? 'parens' : 'dialogue'
        const runs = this.runs(subRichText(text, start, line.length), kind, change)
        lines.push(element('Paragraph', { Type: typeNames[kind] }, runs))
        // The 1 stands for the line break that split took away. In "(quietly)\nGo on." the first
        // line has 9 characters and the second starts at 10; without it the marks would slip by
        // one more place with each line.
        start += line.length + 1
      }
      return lines
    }
    return element('DualDialogue', {}, [...speech(character, content), ...speech(rightCharacter, rightContent)])
  }

  private pageLayout(): XmlElement {
    const { page } = this.format
    const isA4 = page.paperSize === 'a4'
    const paper = papers[isA4 ? 'a4' : 'letter']
    // In points, 12 to a line. A height of 792 and 54 lines leave 792 − 648 = 144, so 72 above and
    // 72 below; an odd 145 becomes 73 and 72. Too many lines give 0 and no negative margin, and
    // without a count of lines the paper's own is used.
    const spare = Math.max(0, paper.height - 12 * (page.lines || paper.lines))
    const top = Math.round(spare / 2)
    return element(
      'PageLayout',
      {
        BottomMargin: Math.round(spare - top),
        BreakDialogueAndActionAtSentences: 'Yes',
        DocumentLeading: 'Normal',
        FooterMargin: 36,
        HeaderMargin: 36,
        InvisiblesColor: '#808080808080',
        TopMargin: top,
        UsesSmartQuotes: 'Yes',
      },
      [
        element('PageSize', isA4 ? { Height: '11.69', Width: '8.27' } : { Height: '11.00', Width: '8.50' }),
        element('AutoCastList', {
          AddParentheses: 'Yes',
          AutomaticallyGenerate: 'Yes',
          CastListElement: 'Cast List',
        }),
      ],
    )
  }

  private revisionSets(): XmlElement {
    const { stars, colors } = this.source.marks ?? { stars: true, colors: 'by-revision' }
    // The check for by-blue comes first, so there even white gets blue ink; otherwise white has no
    // colour written.
    const ink = (color: string | undefined) => {
      if (colors === 'by-blue') return 'blue'
      return colors === 'none' || color === 'white' ? undefined : color
    }
    return element(
      'Revisions',
      {
        ActiveSet: this.activeSet(),
        Location: '7.75',
        RevisionMode: 'Yes',
        RevisionsShown: 'All',
        ShowAllMarks: 'No',
      },
      this.revisions.map(({ id, color, label }) =>
        element('Revision', {
          Color: writtenTextColor(ink(color)),
          FullRevision: 'No',
          ID: this.revisionNumbers.get(id),
          Mark: stars ? '*' : ' ',
          Name: label || 'Revision',
          PageColor: revisionPapers[color ?? 'white'] ?? revisionPapers['white'],
          Style: '',
        }),
      ),
    )
  }

  private elementSettings(): XmlElement[] {
    const { customElements = {} } = this.source.document
    return [...Object.keys(typeNames), ...Object.keys(customElements)].map((kind) => {
      const format = this.format.elements[kind] ?? this.format.defaultElement
      // An element with an indent but no width is taken to be as wide as the page's text, where a
      // single paragraph would take 60 cells.
      return element('ElementSettings', { Type: this.typeOf(kind) }, [
        element('FontSpec', {
          AdornmentStyle: 0,
          Background: '#ffffff',
          Color: writtenTextColor(format.textColor) ?? '#000000',
          Font: 'Courier Final Draft',
          RevisionID: 0,
          Size: 12,
          Style: Object.keys(styleFlags)
            .filter((name) => format[styleFlags[name as StyleName]])
            .join('+'),
        }),
        element('ParagraphSpec', { ...usualMeasures, ...given(measures(format, this.format.page.width)) }),
      ])
    })
  }
}

/** A script as a Final Draft file. */
export const writeFinalDraft = (source: FinalDraftExport): string => writeXml(new FinalDraftWriter(source).write())

/*
 * Turns the XML text of a Final Draft script into a document with its title page, header and
 * footer cells, and revision order. The reader's constructor first settles which kind each element
 * name gets, plus the left edge and page width that later measures are taken from. Reading then
 * follows a fixed order: revisions and element settings fill lookup tables, and the script's
 * paragraphs are converted against those tables. Notes, stashed scenes and beats gather in lists
 * of their own along the way and join the document by id at the end. Which revisions count as
 * handed out is settled last, because it depends on the revisions that the converted text used.
 */
import { newDocument, newParagraph } from '#domain/document/builders'
import { isRevisionColor, revisionColors } from '#domain/document/colors'
import { editionDocumentFormat } from '#domain/document/document-format'
import { capsKinds } from '#domain/document/elements'
import { emptyRichText, joinRichTexts, richText } from '#domain/document/rich-text'
import { parseSceneNumber } from '#domain/document/scene-number'
import type { Attributes, Document, ElementFormat, ElementKind, Paragraph, RichText } from '#domain/document/types'
import { type RevisionEntry, type RevisionOrder, revisionEntries } from '#domain/history/revision-order'
import { type Id, newId } from '#domain/ids'
import { omittedLine } from '../line-paragraph'
import { noteParagraphs } from '../note-paragraphs'
import type { TitleBlock } from '../title-block'
import { childOf, childrenOf, parseXml, textOf, type XmlElement } from '../xml'
import { type CellTexts, readCells } from './page-cells'
import {
  cellsOf,
  highlightColorOf,
  inchesOf,
  isChosenColor,
  kindsByType,
  leftEdge,
  nearestColor,
  numberOf,
  revisionPapers,
  styleFlags,
  styleMarks,
  textColorOf,
} from './terms'
import { readTitlePage } from './title-page'

/**
 * Parts that the file doesn't have are missing as keys rather than set to undefined. Without any
 * revision sets there is no revisions key.
 */
export interface FinalDraftFile {
  document: Document
  titlePage: TitleBlock
  header?: CellTexts
  footer?: CellTexts
  revisions?: RevisionOrder
}

interface ReadOptions {
  /** A text with line breaks stays one paragraph, as the file has it. */
  keepLines?: boolean
}

const isYes = (value: string | undefined) => value?.toLowerCase() === 'yes'

type Alignment = ElementFormat['align']
/**
 * Justified text, "full", is read as left. A name that isn't here gives undefined, and then no
 * alignment is stored.
 */
const alignments: Readonly<Record<string, Alignment>> = { left: 'left', center: 'center', right: 'right', full: 'left' }

/** Kinds for the names that only this file has; two that look alike get kinds of their own. */
function kindTable(names: Iterable<string>): ReadonlyMap<string, ElementKind> {
  // Names that differ only in case or in runs of blanks share a stem. "Cold Open" becomes
  // fdx--cold-open, and a later "cold open" becomes fdx--cold-open-2. Known kinds count as taken
  // from the start, so a made-up kind can't replace one of them.
  const kinds = new Map(kindsByType)
  const taken = new Set(kinds.values())
  // The last number used for each stem, so that a third lookalike starts its search from there.
  const counts = new Map<string, number>()
  for (const name of names) {
    if (kinds.has(name)) continue
    const stem = `fdx--${name.trim().toLowerCase().replace(/\s+/g, '-')}`
    let count = counts.get(stem) ?? 1
    let kind = stem
    while (taken.has(kind)) kind = `${stem}-${++count}`
    counts.set(stem, count)
    kinds.set(name, kind)
    taken.add(kind)
  }
  return kinds
}

/** Of the measures that a file gives, those that are there. */
function spacing(spec: Readonly<Record<string, string>>, left: number): ElementFormat {
  const indentFrom = inchesOf(spec['LeftIndent'])
  const end = inchesOf(spec['RightIndent'])
  const firstIndent = inchesOf(spec['FirstIndent'])
  const above = numberOf(spec['SpaceBefore'])
  const lineHeight = numberOf(spec['Spacing'])
  const align = alignments[spec['Alignment']?.toLowerCase() ?? '']
  // Width needs both indents. Zero stands for unknown here and is dropped below, as is anything
  // under one cell.
  const width = indentFrom === undefined || end === undefined ? 0 : cellsOf(end - indentFrom)
  // Missing or out-of-range measures leave no key, so spreading the result over another format
  // can't overwrite a value with undefined. SpaceBefore comes in points and is kept in lines of
  // 12: 24 becomes 2. An indent left of the edge is raised to 0, while a first-line indent keeps
  // its sign.
  return {
    ...(indentFrom !== undefined && { indent: Math.max(0, cellsOf(indentFrom - left)) }),
    ...(width >= 1 && { width }),
    ...(firstIndent !== undefined && { firstIndent: cellsOf(firstIndent) }),
    ...(above !== undefined && Math.abs(above) <= 1000 && { spaceBefore: above / 12 }),
    ...(lineHeight !== undefined && lineHeight >= 0.1 && lineHeight <= 100 && { lineHeight }),
    ...(align && { align }),
    ...(spec['StartsNewPage'] !== undefined && { newPage: isYes(spec['StartsNewPage']) }),
  }
}

/**
 * What holds where the lower format is silent. Without it, a plain firstIndent of 0 would be
 * stored as a difference.
 */
const usual: ElementFormat = { firstIndent: 0, lineHeight: 1, spaceBefore: 0, align: 'left', newPage: false, indent: 0 }

/** What a format says that the one below it doesn't. */
const differing = (format: ElementFormat, below: ElementFormat): ElementFormat =>
  Object.fromEntries(
    Object.entries(format).filter(([name, value]) => {
      // The lower format wins over the usual values. A flag that neither mentions counts as false,
      // so false is kept only where it switches off a true below.
      const known = { ...usual, ...below }[name as keyof ElementFormat]
      return value !== (known ?? (typeof value === 'boolean' ? false : undefined))
    }),
  )

/**
 * Searches by substring, so a Style that joins several names yields each of them. They come in the
 * order of styleMarks, not in that of the file.
 */
const styleNames = (style: string | undefined) =>
  (Object.keys(styleMarks) as (keyof typeof styleMarks)[]).filter((name) => style?.includes(name))

const marksOfStyle = (style: string | undefined): Attributes =>
  Object.fromEntries(styleNames(style).map((name) => [styleMarks[name], true]))

/** What stands in a paragraph and isn't its text. */
const besideText = new Set(['ScriptNote', 'SceneProperties', 'DualDialogue', 'Tabstops', 'DynamicLabel', 'Bookmark'])

/** A scene that was taken out waits within the line that stands for it. */
const isOmitted = ({ tag }: XmlElement) => /omitted/i.test(tag)

/** The runs of a paragraph, also those that a program has put into elements of its own, such as misspelled words. */
const runsOf = ({ children }: XmlElement): XmlElement[] =>
  children.flatMap((child) => {
    // Loose text becomes a run without attributes. Blank text between tags is dropped, but blanks
    // inside a Text element survive because that element is passed on whole.
    if (typeof child === 'string') return child.trim() ? { tag: 'Text', attributes: {}, children: [child] } : []
    if (child.tag === 'Text') return child
    // Unknown wrappers are opened at any depth. Notes and omitted scenes are left out here because
    // they are read on their own; otherwise their words would also appear in the line that holds
    // them.
    return besideText.has(child.tag) || isOmitted(child) ? [] : runsOf(child)
  })

/** The lines of what holds paragraphs of its own. */
const innerText = (element: XmlElement): string =>
  childrenOf(element, 'Paragraph')
    .map((line) => runsOf(line).map(textOf).join(''))
    .join('\n')
    .trim()

/**
 * Serves a single reading: the lists and maps below fill up as it goes and are not emptied, so a
 * second read() would add everything again.
 */
class FinalDraftReader {
  private readonly settings: readonly XmlElement[]
  private readonly content: readonly XmlElement[]
  private readonly kinds: ReadonlyMap<string, ElementKind>
  /**
   * In inches. Indents of elements and paragraphs are counted from here.
   */
  private readonly left: number
  /**
   * In cells, as are the widths of the elements.
   */
  private readonly pageWidth: number
  /**
   * The styles that each element has as a whole. Runs are compared with them, so that only
   * departures are marked.
   */
  private readonly styles = new Map<ElementKind, ReturnType<typeof styleNames>>()
  /**
   * Colors by the ID that runs use in their RevisionID.
   */
  private readonly revisionColors = new Map<string, string>()
  /** The numbers of those that some text was written in. */
  private readonly writtenRevisions = new Set<string>()
  private readonly paragraphs: Paragraph[] = []
  /** Where the last scene begins. */
  private heading = -1
  private readonly beats: Paragraph[] = []
  /** What is told of the scenes, by the beats that begin with them. */
  private readonly summaries = new Map<Id, string[]>()
  /** Notes and stashed scenes, with what stands in them. */
  private readonly beside: Paragraph[] = []
  /**
   * The measures as the file gives them, before the edition's own are taken off. A paragraph that
   * repeats them adds nothing.
   */
  private readonly specs = new Map<ElementKind, ElementFormat>()

  constructor(
    private readonly root: XmlElement,
    private readonly options: ReadOptions,
  ) {
    this.settings = childrenOf(root, 'ElementSettings')
    this.content = childrenOf(childOf(root, 'Content'), 'Paragraph')
    // Settings come before content, so where a name from each would clash, the one from the
    // settings gets the kind without a number. Empty types are dropped by the flatMap.
    const types = [...this.settings, ...this.content].flatMap(({ attributes }) => attributes['Type']?.trim() || [])
    // Summary paragraphs turn into the text of beats, so their type needs no kind of its own.
    this.kinds = kindTable(types.filter((type) => type !== 'Summary'))
    this.left = Math.max(0, inchesOf(this.spec('Action')['LeftIndent']) ?? leftEdge)
    const { LeftIndent, RightIndent } = this.spec('General')
    const [start, end] = [inchesOf(LeftIndent), inchesOf(RightIndent)]
    const width = start === undefined || end === undefined ? 0 : cellsOf(end - start)
    // Falls back to 61 cells where an indent is missing or the two leave no room between them.
    this.pageWidth = width < 1 ? 61 : width
  }

  read(): FinalDraftFile {
    // Must come before the paragraphs: a run whose revision has no color yet would lose its mark.
    const revisions = this.readRevisions()
    // Fills the styles and specs that converting a paragraph looks up.
    const elements = this.readElements()
    for (const paragraph of this.content) this.addParagraph(paragraph)
    // Waits until all paragraphs are in, since a later summary may still add text to a beat that
    // already exists.
    const beats = [...this.beats, ...this.listedBeats()].map(this.withSummary)
    for (const note of childrenOf(childOf(this.root, 'ScriptNotes'), 'ScriptNote')) this.addNote(note)
    const header = readCells(childOf(childOf(this.root, 'HeaderAndFooter'), 'Header'))
    const footer = readCells(childOf(childOf(this.root, 'HeaderAndFooter'), 'Footer'))
    const document = newDocument('velmorapro', this.paragraphs)
    const page = this.readPage()
    const format = {
      ...(Object.keys(page).length && { page }),
      ...(Object.keys(elements.builtIn).length && { elements: elements.builtIn }),
    }
    // Beats, notes and stashed scenes enter the table of paragraphs by id but not the script's own
    // list. The outline, notes and stash orders, and each stash item's own order, are what point
    // to them.
    return {
      document: {
        ...document,
        paragraphs: {
          ...document.paragraphs,
          ...Object.fromEntries([...beats, ...this.beside].map((paragraph) => [paragraph.id, paragraph])),
        },
        ...this.ordersBeside(),
        ...(Object.keys(format).length && { format: { ...document.format, ...format } }),
        ...(beats.length && { outline: { ...document.outline, beats: beats.map(({ id }) => id) } }),
        ...(Object.keys(elements.custom).length && { customElements: elements.custom }),
      },
      titlePage: readTitlePage(childOf(this.root, 'TitlePage')),
      ...(header && { header }),
      ...(footer && { footer }),
      ...(revisions && { revisions: this.withFiled(revisions) }),
    }
  }

  private spec(type: string): Readonly<Record<string, string>> {
    const found = this.settings.find(({ attributes }) => attributes['Type'] === type)
    return childOf(found, 'ParagraphSpec')?.attributes ?? {}
  }

  /**
   * A paragraph without a type, or with one that has no kind, is read as action.
   */
  private kindOf({ attributes }: XmlElement): ElementKind {
    return this.kinds.get(attributes['Type']?.trim() ?? '') ?? 'action'
  }

  private readElements() {
    const builtIn: Record<string, ElementFormat> = {}
    const custom: Record<string, ElementFormat> = {}
    const { elements, defaultElement } = editionDocumentFormat('velmorapro')
    for (const setting of this.settings) {
      const type = setting.attributes['Type']?.trim()
      if (!type) continue
      const kind = this.kindOf(setting)
      const font = childOf(setting, 'FontSpec')?.attributes ?? {}
      const names = styleNames(font['Style'])
      this.styles.set(kind, names)
      // The edition's format lies over the page width, so an element as wide as the page stores no
      // width unless the edition gives it another.
      const below = { width: this.pageWidth, ...(elements[kind] ?? defaultElement) }
      const spec = spacing(childOf(setting, 'ParagraphSpec')?.attributes ?? {}, this.left)
      this.specs.set(kind, spec)
      const color = isChosenColor(font['Color'], 'black') ? textColorOf(font['Color']) : undefined
      // Every style flag is set, true or false. That way a style which the edition has and the
      // file lacks is recorded as false instead of being inherited.
      const format = differing(
        {
          ...Object.fromEntries(
            Object.entries(styleFlags).map(([name, flag]) => [flag, names.includes(name as keyof typeof styleFlags)]),
          ),
          ...spec,
          ...(color && { textColor: color }),
        },
        below,
      )
      // A kind of the file's own is kept even without differences, because its label is needed. A
      // built-in one is stored only when something differs.
      if (!kindsByType.has(type)) custom[kind] = { ...format, label: type }
      else if (Object.keys(format).length) builtIn[kind] = format
    }
    return { builtIn, custom }
  }

  private readPage() {
    const layout = childOf(this.root, 'PageLayout')
    const height = numberOf(childOf(layout, 'PageSize')?.attributes['Height'])
    // A4 is about 11.69 inches high and Letter 11, so the range tells them apart and allows for
    // rounding.
    const isA4 = height !== undefined && height > 11.3 && height < 12
    const [top, bottom] = ['TopMargin', 'BottomMargin'].map((name) => numberOf(layout?.attributes[name]))
    // Height is in inches, margins in points, and a line takes 12 points. For 11 inches with
    // margins of 72 each, (792 - 144 + 1) / 12 is 54.08, so 54 lines. The extra point keeps a
    // margin rounded up by one from costing a whole line.
    const lines =
      height === undefined || top === undefined || bottom === undefined
        ? undefined
        : Math.floor((height * 72 - top - bottom + 1) / 12)
    const isKnown = lines !== undefined && lines >= 20 && lines <= 80
    // In tenths of an inch: 1.5 inches give 15, which is the usual value and isn't stored.
    const marginLeft = Math.round(this.left * 10)
    return {
      ...(this.pageWidth !== 60 && this.pageWidth !== 61 && { width: this.pageWidth }),
      ...(isA4 && { paperSize: 'a4' as const, lines: 58 }),
      ...(isKnown && lines !== 54 && { lines }),
      ...(marginLeft !== 15 && { marginLeft }),
    }
  }

  private addParagraph(element: XmlElement): void {
    const dual = childOf(element, 'DualDialogue')
    if (dual) this.paragraphs.push(this.dualDialogue(dual, element.attributes['id']))
    else if (element.attributes['Type'] === 'Summary') this.addSummary([element])
    else
      for (const paragraph of this.paragraphsOf(element)) {
        // Taken before the push, so it is the index that the heading is about to get.
        if (paragraph.kind === 'scene') this.heading = this.paragraphs.length
        this.paragraphs.push(paragraph)
      }
    // Has to follow the push, because notes and omitted scenes attach to the paragraph that is
    // last by then.
    this.addBeside(element)
    // Also after the push: for a scene heading, the summary then goes to this scene and not to the
    // one before.
    const summary = childOf(childOf(element, 'SceneProperties'), 'Summary')
    if (summary) this.addSummary(childrenOf(summary, 'Paragraph'))
  }

  /** What a paragraph brings along and isn't on its page. */
  private addBeside(element: XmlElement): void {
    const last = this.paragraphs.at(-1)
    for (const note of childrenOf(element, 'ScriptNote')) this.addNote(note, last?.id)
    const scene = childrenOf(element).find(isOmitted)
    const inner = childrenOf(scene, 'Paragraph').flatMap((line) => this.paragraphsOf(line))
    if (!last) return
    // Reached by every paragraph that holds no stashed scene, not just by omitted ones. What
    // omittedLine returns for its kind and text is laid over it.
    if (inner.length === 0) {
      this.paragraphs[this.paragraphs.length - 1] = {
        ...last,
        ...omittedLine(last.kind as ElementKind, last.content?.text ?? ''),
      }
      return
    }
    // The item lists what it holds, and the line left in the script names the item. The scene's
    // paragraphs go only to the list beside, so the script's order and the index of the last
    // heading stay as they are.
    const item = newParagraph('stash-item', { omitted: true, beatIds: [], order: inner.map(({ id }) => id) })
    this.beside.push(item, ...inner)
    this.paragraphs[this.paragraphs.length - 1] = { ...last, omitted: true, omittedItemId: item.id }
  }

  private addNote(note: XmlElement, cardId?: Id): void {
    // A note may have paragraphs of its own or just bare text. One with neither is dropped.
    const text = innerText(note) || textOf(note).trim()
    if (text) this.beside.push(...noteParagraphs(text, cardId))
  }

  private ordersBeside(): Pick<Document, 'notes' | 'stash'> {
    // The list also holds the paragraphs of stashed scenes. These are reached through their item
    // and must not be listed here.
    const idsOf = (kind: string) => this.beside.flatMap((paragraph) => (paragraph.kind === kind ? paragraph.id : []))
    const [notes, stash] = [idsOf('document/note'), idsOf('stash-item')]
    return { ...(notes.length > 0 && { notes }), ...(stash.length > 0 && { stash }) }
  }

  /** One for each line: a file may hold several in one paragraph. */
  private paragraphsOf(element: XmlElement): Paragraph[] {
    const { attributes } = element
    const kind = this.kindOf(element)
    const base = this.styles.get(kind) ?? []
    const runs = runsOf(element)
    // Styles that leave out one of the element's say that it doesn't hold here.
    const lacking = runs.some(({ attributes: { Style } }) => Style !== undefined)
      ? base.filter((name) => !runs.some(({ attributes: { Style } }) => Style === undefined || Style.includes(name)))
      : []
    // Other programs repeat here what holds for the whole element.
    const spec = this.specs.get(kind) ?? {}
    const measures = Object.entries(spacing(attributes, this.left)).filter(
      ([name, value]) => spec[name as keyof ElementFormat] !== value,
    )
    // A flag turns false only if every run names a Style and none includes it. One run with the
    // style, or without any Style, keeps it. Capitals are left out of this.
    const format: ElementFormat = {
      ...Object.fromEntries(measures),
      ...Object.fromEntries(lacking.filter((name) => name !== 'AllCaps').map((name) => [styleFlags[name], false])),
    }
    const number = kind === 'scene' ? attributes['Number']?.trim() : undefined
    const lines = this.linesOf(runs, kind, base)
    return (this.options.keepLines ? [joinRichTexts('\n', lines)] : lines).map((content, index) => {
      // Lines split from one paragraph belong together, so only the first keeps the space above.
      // All share the file's id, but a scene number goes to the first alone.
      const own = index > 0 ? { ...format, spaceBefore: 0 } : format
      return newParagraph(kind, {
        content,
        ...(attributes['id'] && { fdxId: attributes['id'] }),
        ...(number && index === 0 && { sceneNumber: parseSceneNumber(number) }),
        ...(Object.keys(own).length && { format: own }),
      })
    })
  }

  private linesOf(runs: readonly XmlElement[], kind: ElementKind, base: readonly string[] = []): RichText[] {
    // The last entry is the line being filled. A break opens a new one and the end of a run
    // doesn't: "A\nB" followed by "C" gives "A" and "BC". Without runs a single empty line
    // remains, so an empty paragraph isn't lost.
    const lines: RichText[][] = [[]]
    for (const run of runs) {
      const attrs = this.marksOf(run, kind, base)
      // Programs that trim what they read leave nothing of a blank between two words.
      const text = textOf(run) || (runs.length > 1 ? ' ' : '')
      text.split(/\r\n|[\r\n]/).forEach((piece, index) => {
        if (index > 0) lines.push([])
        if (piece) lines.at(-1)!.push(richText(piece, [{ start: 0, end: piece.length, attrs }]))
      })
    }
    return lines.map((pieces) => (pieces.length ? joinRichTexts('', pieces) : emptyRichText))
  }

  private marksOf({ attributes }: XmlElement, kind: ElementKind, base: readonly string[]): Attributes {
    const marks = marksOfStyle(attributes['Style'])
    // What the whole element has needs no mark.
    for (const name of base) delete marks[styleMarks[name as keyof typeof styleMarks]]
    // These kinds need no mark for capitals of their own.
    if (capsKinds.has(kind)) delete marks['upper-case']
    const { Background: paper, Color: ink, RevisionID: revision = '0' } = attributes
    const highlight = isChosenColor(paper, 'white') ? highlightColorOf(paper) : undefined
    const textColor = isChosenColor(ink, 'black') ? textColorOf(ink) : undefined
    const revised = this.revisionColors.get(revision)
    // Remembered for withFiled, which needs to know the revisions that really have text.
    if (revised) this.writtenRevisions.add(revision)
    return {
      ...marks,
      ...(highlight && { highlight }),
      ...(textColor && { 'text-color': textColor }),
      ...(revised && { 'revised-mark': revised, 'fdx-revision': revision }),
    }
  }

  private dualDialogue(dual: XmlElement, id: string | undefined): Paragraph {
    const columns: { cue?: RichText; speech: RichText[] }[] = []
    for (const inner of childrenOf(dual, 'Paragraph')) {
      const kind = this.kindOf(inner)
      // No base is passed, so styles that belong to the whole element stay as marks on the text:
      // both voices end up in one paragraph of another kind.
      const lines = this.linesOf(runsOf(inner), kind)
      // Each cue opens a column. If it has several lines, the first is the cue and the rest lead
      // the speech. Speech before any cue gets a column without one.
      if (kind === 'character') columns.push({ cue: lines[0]!, speech: lines.slice(1) })
      else if (columns.length === 0) columns.push({ speech: lines })
      else columns.at(-1)!.speech.push(...lines)
    }
    const [left, right, ...others] = columns
    const speech = (column: (typeof columns)[number] | undefined) => joinRichTexts('\n', column?.speech ?? [])
    return newParagraph('dual', {
      character: left?.cue ?? emptyRichText,
      content: speech(left),
      rightCharacter: right?.cue ?? emptyRichText,
      // A third voice has no column of its own, and must not get lost.
      rightContent: joinRichTexts('\n', [speech(right), ...others.flatMap(({ cue, speech }) => [cue, ...speech])]),
      ...(id && { fdxId: id }),
    })
  }

  /** The text about a scene becomes the beat that begins with its heading. */
  private addSummary(elements: readonly XmlElement[]): void {
    // Before the first scene the index is -1 and nothing is found, so a summary there is dropped.
    const heading = this.paragraphs[this.heading]
    const text = elements
      .map((element) => runsOf(element).map(textOf).join(' '))
      .join('\n')
      .trim()
    if (!heading || !text) return
    // A second summary of the same scene joins the beat it already has instead of making another.
    const known = this.summaries.get(heading.beatId ?? '')
    if (known) {
      known.push(text)
      return
    }
    const beat = newParagraph('outline/beat', { title: { text: heading.content?.text ?? '' } })
    this.beats.push(beat)
    this.summaries.set(beat.id, [text])
    this.paragraphs[this.heading] = { ...heading, beatId: beat.id }
  }

  /**
   * An arrow function, because it is handed to map without its object.
   */
  private withSummary = (beat: Paragraph): Paragraph => {
    const summary = this.summaries.get(beat.id)
    return summary ? { ...beat, content: { text: summary.join('\n') } } : beat
  }

  /** Cards that belong to no scene wait in the inbox. */
  private listedBeats(): Paragraph[] {
    return childrenOf(childOf(this.root, 'ListItems'), 'ListItem').flatMap((item) => {
      const { Type, Title = '' } = item.attributes
      const text = childrenOf(childOf(item, 'Content'), 'Paragraph')
        .map((line) => runsOf(line).map(textOf).join(''))
        .join('\n')
        .trim()
      // Other list items are passed over, and so is a beat with neither title nor text.
      if (Type !== 'Beat' || !(Title || text)) return []
      return newParagraph('outline/beat', { title: { text: Title }, content: { text }, inbox: true })
    })
  }

  private readRevisions(): RevisionOrder | undefined {
    const sets = childrenOf(childOf(this.root, 'Revisions'), 'Revision')
    if (!sets.length) return undefined
    const entries = sets.map(({ attributes }, index): RevisionEntry => {
      const label = attributes['Name']?.trim() || 'Revision'
      // Without a recognizable color, the position decides: the first set takes the second color
      // of the list, and so on, starting over at its end.
      const color = revisionColorOf(attributes, label) ?? revisionColors[(index + 1) % revisionColors.length]!
      // The same key must be used for the color and the entry, since runs refer to both by it. A
      // set without an ID is known by its place, counted from 1.
      const fdxId = attributes['ID'] ?? String(index + 1)
      this.revisionColors.set(fdxId, color)
      return { id: newId(), color, label, fdxId }
    })
    const [first] = entries
    // The order starts from white. If the file's first set isn't white, one is added in front; it
    // has no fdxId, as no run refers to it.
    const base: RevisionEntry = first?.color === 'white' ? first : { id: newId(), color: 'white', label: 'White' }
    const byId: Record<Id, RevisionEntry> = Object.fromEntries([base, ...entries].map((entry) => [entry.id, entry]))
    const active = childOf(this.root, 'Revisions')?.attributes['ActiveSet']
    return {
      start: base.id,
      order: entries.filter((entry) => entry !== base).map(({ id }) => id),
      entries: byId,
      ...(active && { fdxActive: active }),
    }
  }

  /** What comes before the revision in work was handed out. A script without revisions names its first one, too. */
  private withFiled(revisions: RevisionOrder): RevisionOrder {
    const all = revisionEntries(revisions)
    const isWritten = ({ fdxId = '' }: RevisionEntry) => this.writtenRevisions.has(fdxId)
    // The set that the file calls active, or else the last one that some text was written in.
    const inWork = all.find(({ fdxId }) => fdxId && fdxId === revisions.fdxActive) ?? all.findLast(isWritten)
    if (!inWork || (inWork === all.find(({ fdxId }) => fdxId) && !all.some(isWritten))) return revisions
    // With white, blue and pink in that order and pink in work, white and blue are locked and pink
    // stays open. The entries are copied, not changed.
    const filed = all.slice(0, all.indexOf(inWork)).map((entry) => [entry.id, { ...entry, locked: true }])
    return { ...revisions, entries: { ...revisions.entries, ...Object.fromEntries(filed) } }
  }
}

/** By its ink, its paper or, where both say nothing, its name: "2nd Blue Rev. (5/4/26)" is blue. */
function revisionColorOf({ Color: ink, PageColor: paper }: Readonly<Record<string, string>>, label: string) {
  // An exact paper color other than white decides first, then the name, then the nearest color to
  // the ink, and last the nearest to the paper.
  const known = Object.entries(revisionPapers).find(([, color]) => color === paper?.toUpperCase())?.[0]
  if (known && known !== 'white') return known
  // Parentheses and a leading ordinal are removed, and the first word left is tried. "2nd
  // Revision" leaves "revision", which is no color, so the search goes on.
  const [word] = label
    .toLowerCase()
    .replace(/\([^()]*\)/g, '')
    .replace(/^\s*(?:\d+(?:st|nd|rd|th)|first|second|third|fourth|fifth)\s+/, '')
    .trim()
    .split(/\s+/)
  const named = word === 'tan' ? 'buff' : word
  if (isRevisionColor(named)) return named
  // White is no candidate, so a pale shade can't be taken for the base. It can still be chosen by
  // name.
  const candidates = revisionColors.filter((name) => name !== 'white')
  if (isChosenColor(ink, 'black')) return nearestColor(ink, [40, 50, 60, 70], candidates)
  return isChosenColor(paper, 'white') ? nearestColor(paper, [10, 20, 30], candidates) : undefined
}

/** Throws where the file is no Final Draft script: another one would seem to be an empty script. */
export function readFinalDraft(text: string, options: ReadOptions = {}): FinalDraftFile {
  const root = parseXml(text)
  if (root.tag !== 'FinalDraft') throw new Error(`This is a file of another kind: ${root.tag}`)
  // Each file gets a new reader, so nothing gathered from one script reaches the next.
  return new FinalDraftReader(root, options).read()
}

/*
 * Turns the bytes of a .docx into paragraphs, a format and a list of what was left out. The wanted
 * parts are unpacked, their XML is rewritten and zipped anew, and mammoth parses that into a tree
 * of elements. WordReader walks the tree, gathers lines and turns each batch into paragraphs,
 * either as prose or as a script. What it notes beside them, the numbers and whether text was
 * hidden, is complete only once read() has finished. Afterwards the list numbers of Word are
 * compared with those our own lists would show.
 */
import { strFromU8, strToU8, zipSync } from 'fflate'
import mammoth from 'mammoth'
import {
  type Attributes,
  cutRichText,
  type Document,
  type Edition,
  type ElementKind,
  emptyRichText,
  highlightColors,
  joinRichTexts,
  linkTarget,
  listKinds,
  newParagraph,
  type Paragraph,
  type RichText,
  richText,
  speechKinds,
  subRichText,
} from '#domain/document'
import { detectLineKind, isParenthetical, looksLikeCue, startingOnNewPage, startsLikeScene } from '#domain/exchange'
import { smallFigures } from '#domain/exchange/small-figures'
import type { Id } from '#domain/ids'
import { listNumbers } from '#domain/layout'
import type { LeftOut } from '#protocol'
import { invalid } from '../refusal'
import { unpacked } from './unpacked'
import { formatOf } from './word-format'
import { withNumbers, withoutNumber } from './word-numbers'
import { inKnownWords, inkOf, isHiddenFont, leftOutOf } from './word-parts'
import { readStyles, type WordStyles } from './word-styles'

/** A Word file as mammoth understands it; of each element only what is asked for here. */
interface WordElement {
  type: string
  children?: readonly WordElement[]
  value?: string
  breakType?: string
  href?: string
  noteType?: string
  noteId?: string
  styleId?: string | null
  styleName?: string | null
  alignment?: string | null
  numbering?: { level: string; isOrdered: boolean } | null
  indent?: { start?: string | null }
  isBold?: boolean
  isItalic?: boolean
  isUnderline?: boolean
  isStrikethrough?: boolean
  isAllCaps?: boolean
  verticalAlignment?: string | null
  highlight?: string | null
  font?: string | null
  contentType?: string
  altText?: string | null
  read?: (encoding: 'base64') => Promise<string>
}

interface WordNotes {
  resolve: (reference: WordElement) => { body: readonly WordElement[] } | undefined
}

/**
 * The bodies of notes hang beside the children, so a walk through the tree meets only references
 * to them.
 */
type WordDocument = WordElement & { notes: WordNotes }

const textParts = ['word/document.xml', 'word/footnotes.xml', 'word/endnotes.xml']

/** Pictures are read where they are used; the rest of a Word file says nothing about its text. */
const isWanted = (name: string) =>
  /^(?:\[Content_Types\]\.xml|_rels\/.*|word\/(?:[\w-]+\.xml|_rels\/.*|media\/.+\.(?:png|jpe?g|gif)))$/i.test(name)

/**
 * Mammoth is used here as a parser: its transformDocument hook receives the whole tree, which is
 * kept, while the HTML it makes is thrown away.
 */
async function documentIn(
  files: Record<string, Uint8Array>,
  styleOf: WordStyles,
  isProse: boolean,
): Promise<WordDocument> {
  const numbering = files['word/numbering.xml']
  const numbered = (name: string, xml: string) =>
    isProse && numbering && name === 'word/document.xml' ? withNumbers(xml, strFromU8(numbering), styleOf) : xml
  if (!Object.keys(files).some((name) => name.startsWith('word/')))
    throw invalid('This file can’t be read: it is no Word document. Files with the ending .doc must be saved as .docx.')
  const texts = textParts.flatMap((name) =>
    files[name]
      ? [[name, strToU8(inKnownWords(numbered(name, strFromU8(files[name])), styleOf, isProse))] as const]
      : [],
  )
  // Later spreads win: the bare content types stand in only if the file has none, and the
  // rewritten texts must come last to replace the parts they were made from.
  const all = { '[Content_Types].xml': strToU8('<Types/>'), ...files, ...Object.fromEntries(texts) }
  // Level 0 stores without compressing, as mammoth unpacks it again at once.
  const small = zipSync(all, { level: 0 })
  let found: WordDocument | undefined
  const take = (document: WordDocument) => {
    found = document
    // Without children there is nothing left to convert, which saves the work on HTML that nobody
    // reads.
    return { ...document, children: [] }
  }
  try {
    await mammoth.convertToHtml({ buffer: Buffer.from(small) }, { transformDocument: take as never })
  } catch {
    throw invalid('This file can’t be read: it is damaged, or no Word document.')
  }
  return found!
}

const highlights: Readonly<Record<string, string>> = {
  cyan: 'teal',
  magenta: 'pink',
  darkyellow: 'orange',
  lightgray: 'gray',
  darkgray: 'gray',
}

/**
 * The table goes first, then a leading "dark" is dropped: darkYellow becomes orange by the table,
 * darkBlue becomes blue by the prefix. A name that is not among highlightColors in the end gives
 * no highlight.
 */
function highlightOf(name: string | null | undefined): string | undefined {
  const plain = name?.toLowerCase() ?? ''
  const own = highlights[plain] ?? plain.replace(/^dark/, '')
  return highlightColors.find((color) => color === own)
}

/**
 * Word writes the underline and colour of a link into its runs. Both are dropped within a link, as
 * they would otherwise stay as marks of the text.
 */
function marksOf(run: WordElement, link: string | undefined): Attributes {
  const highlight = highlightOf(run.highlight)
  const ink = link ? undefined : inkOf(run.font)
  return {
    ...(run.isBold && { b: true }),
    ...(run.isItalic && { i: true }),
    ...(run.isUnderline && !link && { u: true }),
    ...(run.isStrikethrough && { s: true }),
    ...(run.isAllCaps && { 'upper-case': true }),
    ...(highlight && { highlight }),
    ...(ink && { 'text-color': ink }),
    ...(link && { link }),
  }
}

/**
 * The first match wins, so the order counts: a style named "Character Parenthetical" is parens,
 * because that pattern stands before the one for character.
 */
const screenplayStyles: readonly [pattern: RegExp, kind: ElementKind][] = [
  [/scene ?heading|slug ?line/i, 'scene'],
  [/parenthetical/i, 'parens'],
  [/dialog/i, 'dialogue'],
  [/character|^cue$/i, 'character'],
  [/transition/i, 'transition'],
  [/^shot/i, 'shot'],
  [/action|scene description/i, 'action'],
]

const boxes = /^([☐☑☒])\s*/

/** Stands in a text where the page ends. */
const pageEnd = '\f'

/** What stands between the ends of pages. */
function pagesOf(content: RichText): RichText[] {
  const ends = Array.from(content.text.matchAll(/\f/g), ({ index }) => index)
  // Cutting before and behind each page end makes text and ends alternate: "a\fb" is cut at 1 and
  // 2 into "a", "\f" and "b", and the even pieces are the text. This relies on an empty piece
  // where a page end stands first, last or next to another.
  const pieces = cutRichText(
    content,
    ends.flatMap((end) => [end, end + 1]),
  )
  return pieces.filter((_piece, index) => index % 2 === 0)
}

/**
 * The element stays with its content because style, indent and numbering are looked at only when
 * the lines are flushed.
 */
interface Line {
  content: RichText
  element: WordElement
}

const tab: WordElement = { type: 'run', children: [{ type: 'tab' }] }

/** A row of a table as one line with tabs between its cells. Whoever writes whole texts into cells has no such row. */
function rowAsLine({ children: cells = [] }: WordElement): WordElement | undefined {
  const texts = cells.map(({ children = [] }) => children)
  // A single cell, a cell with a second block or one that begins with something other than a
  // paragraph rules the row out; paragraphsIn then goes into the cells instead. An empty cell is
  // fine and leaves just its tab.
  if (texts.length < 2 || texts.some(([first, second]) => second || (first && first.type !== 'paragraph')))
    return undefined
  return {
    type: 'paragraph',
    children: texts.flatMap(([text], index) => [...(index ? [tab] : []), ...(text?.children ?? [])]),
  }
}

const withNumber = (number: string, content: RichText): RichText =>
  number ? joinRichTexts(' ', [{ text: number }, content]) : content

/**
 * Our lists count from 1, and on while nothing else stands between their items. Where Word has another number it is text,
 * and so is that of an only item which others count on from.
 */
function withOwnNumbers(paragraphs: readonly Paragraph[], numbers: ReadonlyMap<Id, string>): Paragraph[] {
  const read = [...paragraphs]
  const asText = (index: number) => {
    const { id, content = emptyRichText } = read[index]!
    read[index] = newParagraph('general', { content: withNumber(numbers.get(id)!, content) })
  }
  let count = 0
  // The latest item that began a count and has had no second one yet. Other paragraphs reset the
  // count but not this, so after "1.", a plain paragraph and "2.", the "2." becomes text and takes
  // the "1." with it.
  let only: { index: number; number: number } | undefined
  paragraphs.forEach(({ id, kind, listLevel = 0 }, index) => {
    // Nested items neither advance nor break the count of the outer list.
    if (listKinds.has(kind) && listLevel > 0) return
    const label = numbers.get(id)
    // "3.", "3)" and "(3)" give 3. Labels such as "a." or "1.2" give NaN, which equals nothing, so
    // those items end up as text.
    const number = Number(/^\(?(\d+)\D?$/.exec(label ?? '')?.[1])
    if (kind !== 'list-numbered') count = 0
    else if (label === undefined || number === count + 1) {
      count += 1
      only = count === 1 ? { index, number } : undefined
    } else {
      asText(index)
      if (only && only.number === number - 1) asText(only.index)
      only = undefined
      count = 0
    }
  })
  return read
}

class WordReader {
  readonly paragraphs: Paragraph[] = []
  hasHiddenText = false
  /** What Word has in front of items and headings. */
  readonly numbers = new Map<Id, string>()
  private readonly notes: Paragraph[] = []
  /**
   * Set when a page has ended and kept until add() gets a paragraph to put the break on; pages
   * without content in between do not use it up.
   */
  private turnsPage = false
  private isInNote = false

  constructor(
    private readonly document: WordDocument,
    private readonly styleOf: WordStyles,
    private readonly isProse: boolean,
  ) {}

  async read(): Promise<Paragraph[]> {
    const lines: Line[] = []
    for (const element of this.paragraphsIn(this.document)) {
      const images = await this.imagesIn(element)
      const pages = pagesOf(this.content(element))
      // There is one piece more than there are page ends, so pop always finds one. It belongs to
      // the page still going on.
      const content = pages.pop()!
      for (const page of pages) {
        lines.push({ content: page, element })
        // The old page has to be flushed before turnsPage is set, or the break would land on its
        // own first paragraph instead of the first one behind it.
        this.flush(lines)
        this.turnsPage = true
      }
      if (images.length > 0) {
        // Lines gathered so far stood before the picture, so they go out first. Text from the
        // picture's own paragraph follows it.
        this.flush(lines)
        this.add(images)
        if (!content.text.trim()) continue
      }
      // A caption right behind a picture becomes the content of that picture. Pending lines would
      // mean that something stands between them, and then it is a line like others.
      if (/^caption$/i.test(element.styleName ?? '') && this.paragraphs.at(-1)?.kind === 'image' && !lines.length)
        this.paragraphs.push({ ...this.paragraphs.pop()!, content: withoutNumber(content).content })
      else lines.push({ content, element })
    }
    this.flush(lines)
    return [...this.paragraphs, ...this.notes]
  }

  private add(paragraphs: readonly Paragraph[]): void {
    const [first, ...others] = paragraphs
    if (!first) return
    // Nothing gets a page break while the text is still empty, so a file that begins with a page
    // break does not begin with a blank page.
    this.paragraphs.push(this.turnsPage && this.paragraphs.length > 0 ? startingOnNewPage(first) : first, ...others)
    this.turnsPage = false
  }

  /** Also those in the cells of tables, but not the table of contents, whose pages are those of another program. */
  private *paragraphsIn({ children = [] }: WordElement): Generator<WordElement> {
    for (const child of children) {
      const row = this.isProse && child.type === 'tableRow' ? rowAsLine(child) : undefined
      if (/^toc (?:heading|\d)$/i.test(child.styleName ?? '')) continue
      if (child.type === 'paragraph') yield child
      else if (row) yield row
      else yield* this.paragraphsIn(child)
    }
  }

  private async imagesIn({ children = [] }: WordElement): Promise<Paragraph[]> {
    const images: Paragraph[] = []
    for (const child of children) {
      if (isHiddenFont(child.font)) continue
      if (child.type !== 'image') images.push(...(await this.imagesIn(child)))
      else if (child.read) {
        // A picture that cannot be read is passed over, and the rest of the file is still taken.
        const data = await child.read('base64').catch(() => undefined)
        const imageSource = data && `data:${child.contentType};base64,${data}`
        if (imageSource) images.push(newParagraph('image', { imageSource }))
      }
    }
    return images
  }

  /**
   * Marks and link are handed down: a hyperlink sets the target, the run within it turns that into
   * marks, and the text takes the marks of its nearest run. The size is the vertical alignment of
   * the parent, for smallFigures.
   */
  private content(element: WordElement, marks: Attributes = {}, link?: string, size?: string | null): RichText {
    const piece = (text: string) => richText(text, [{ start: 0, end: text.length, attrs: marks }])
    switch (element.type) {
      case 'text':
        return piece(smallFigures(element.value ?? '', size))
      case 'tab':
        return piece('\t')
      case 'break':
        // The page end is put into the text as a sign without marks, which pagesOf cuts out again.
        // A column break leaves nothing.
        return element.breakType === 'line' ? piece('\n') : { text: element.breakType === 'page' ? pageEnd : '' }
      case 'noteReference':
        return this.note(element)
    }
    if (isHiddenFont(element.font)) {
      this.hasHiddenText = true
      return emptyRichText
    }
    const target = element.type === 'hyperlink' ? linkTarget(element.href ?? '') : link
    const own = element.type === 'run' ? marksOf(element, target) : marks
    return joinRichTexts(
      '',
      (element.children ?? []).map((child) => this.content(child, own, target, element.verticalAlignment)),
    )
  }

  /** A script has no notes below its pages. Notes have none of their own: only a damaged file names one there, maybe itself. */
  private note(reference: WordElement): RichText {
    // Without this, a note that refers to itself would be resolved without end. The flag is set
    // only while the body of a note is being read.
    if (this.isInNote) return { text: '' }
    const body = this.document.notes.resolve(reference)?.body ?? []
    this.isInNote = true
    const paragraphs = body.map((paragraph) => this.content(paragraph))
    this.isInNote = false
    const content = joinRichTexts(
      ' ',
      paragraphs.filter(({ text }) => text.trim()),
    )
    const text = content.text.trimStart()
    // In a script the note stands in brackets where its reference was; an empty one leaves
    // nothing, not even the brackets.
    if (!this.isProse) return { text: text && ` [${text}]` }
    // The text is cut by the number of blanks in front, so the marks behind them stay: " See" has
    // 4 characters, trimmed 3, thus it starts at 1.
    const note = newParagraph('footnote', { content: subRichText(content, content.text.length - text.length) })
    this.notes.push(note)
    // The star carries the id of the note, which is what ties it to the paragraph that read() puts
    // at the end.
    return richText('*', [{ start: 0, end: 1, attrs: { footnote: note.id } }])
  }

  private flush(lines: Line[]): void {
    // Prose is judged line by line. A script needs the whole batch, since the lines before and
    // after help to tell what a line is.
    const read = this.isProse ? lines.flatMap((line) => this.prose(line)) : this.script(lines)
    this.add(read)
    // Emptied in place, because read() goes on filling the same array.
    lines.length = 0
  }

  private prose({ content: written, element }: Line): Paragraph[] {
    const { styleId, styleName, numbering, alignment } = element
    const { number, content } = withoutNumber(written)
    // Empty lines in Word are distance, which our paragraphs have by themselves.
    if (!content.text.trim()) return []
    const side = alignment === 'end' ? 'right' : alignment
    const align = side === 'center' || side === 'right' ? { format: { align: side } as const } : {}
    // The level may come from a style that this one is based on. Levels count from 1, so 0 never
    // has to be told from none.
    const heading = styleId ? this.styleOf(styleId).level : undefined
    // A level of 6 becomes heading-4. The number goes back in front as text, "2.1" and "Scope"
    // giving "2.1 Scope".
    if (heading)
      return [newParagraph(`heading-${Math.min(4, heading)}`, { content: withNumber(number, content), ...align })]
    if (/^title$/i.test(styleName ?? '')) return [newParagraph('title', { content })]
    if (/quote|^block text/i.test(styleName ?? '')) return [newParagraph('quote', { content })]
    const level = Math.min(8, Number(numbering?.level ?? 0))
    const listLevel = level > 0 ? { listLevel: level } : {}
    // The sign includes the blanks behind the box: "☒ Milk" gives a sign of 2 characters, leaving
    // "Milk" as checked. This comes before the numbering, so that a list item with a box becomes a
    // check item.
    const [sign, box] = boxes.exec(content.text) ?? []
    if (sign)
      return [
        newParagraph('list-check', {
          content: subRichText(content, sign.length),
          checked: box !== '☐',
          ...listLevel,
        }),
      ]
    if (!numbering) return [newParagraph('general', { content: withNumber(number, content), ...align })]
    const item = newParagraph(numbering.isOrdered || number ? 'list-numbered' : 'list', { content, ...listLevel })
    // Kept by id for withOwnNumbers and for the comparison in readWord. An item without a number
    // has no entry here.
    if (number) this.numbers.set(item.id, number)
    return [item]
  }

  /** By the names of its styles, as templates for scripts have them; else by what a line says and how far in it stands. */
  private script(lines: readonly Line[]): Paragraph[] {
    const styleOf = ({ styleName }: WordElement) =>
      screenplayStyles.find(([pattern]) => pattern.test(styleName ?? ''))?.[1]
    // One line with a known style is enough to go by styles for the whole batch, and lines without
    // one are then action. A batch ends at a page break or a picture, so this is judged anew
    // behind each.
    const isStyled = lines.some(({ element }) => styleOf(element))
    const hasBlanks = lines.some(({ content }) => !content.text.trim())
    let previous: ElementKind | undefined
    return lines.flatMap(({ content, element }, index) => {
      const text = content.text.trim()
      if (!text) {
        // A blank line ends a speech, so whatever comes next is not taken as its continuation.
        previous = undefined
        return []
      }
      const next = lines[index + 1]?.content.text.trim()
      const kind = isStyled ? (styleOf(element) ?? 'action') : kindByPlace(text, element, { previous, next, hasBlanks })
      previous = kind
      const start = content.text.length - content.text.trimStart().length
      return newParagraph(kind, { content: subRichText(content, start, text.length) })
    })
  }
}

interface Neighbours {
  previous: ElementKind | undefined
  next: string | undefined
  hasBlanks: boolean
}

/**
 * An indented "ANNA" followed by "Come in." is a character, and the indented line after it is
 * dialogue. Lines that are not indented, or look like a scene, are left to detectLineKind.
 */
function kindByPlace(text: string, element: WordElement, { previous, next, hasBlanks }: Neighbours): ElementKind {
  const isIndented = Number(element.indent?.start ?? 0) >= 700 || element.alignment === 'center'
  const inSpeech = previous === 'character' || speechKinds.has(previous ?? '')
  if (isIndented && !startsLikeScene(text)) {
    if (inSpeech && isParenthetical(text)) return 'parens'
    // Asked before dialogue, so that a new name right behind a speech begins the next one. It
    // needs a line below it, and a colon at the end, as in "CUT TO:", rules it out.
    if (looksLikeCue(text) && next && !text.endsWith(':')) return 'character'
    if (inSpeech) return 'dialogue'
  }
  // Without blank lines only a cue says that somebody speaks, and a speech is one paragraph.
  const before = !hasBlanks && previous === 'dialogue' ? undefined : previous
  return detectLineKind(before, text, !next)
}

/**
 * Takes off one typed tab where the format already indents first lines; otherwise the paragraph
 * would be indented twice.
 */
const withoutTypedIndent = (paragraph: Paragraph): Paragraph =>
  paragraph.kind === 'general' && paragraph.content?.text.startsWith('\t')
    ? { ...paragraph, content: subRichText(paragraph.content, 1) }
    : paragraph

/** The text of a Word file. Footnotes stand behind it, as Markdown has them. */
export async function readWord(
  bytes: Uint8Array,
  edition: Edition,
): Promise<{ paragraphs: Paragraph[]; format: Document['format']; leftOut: LeftOut[] }> {
  const files = unpacked(bytes, isWanted)
  const partOf = (name: string) => (files[name] ? strFromU8(files[name]) : '')
  const styleOf = readStyles(partOf('word/styles.xml'))
  const format = formatOf(partOf('word/document.xml'), styleOf)
  const isProse = edition === 'quorvel'
  const reader = new WordReader(await documentIn(files, styleOf, isProse), styleOf, isProse)
  const read = await reader.read()
  const counted = withOwnNumbers(read, reader.numbers)
  const shown = listNumbers(counted)
  const losesNumbers = counted.some(({ id }) => {
    const number = reader.numbers.get(id)
    // If our list shows 3, then "3." and "1.3." agree with it, while "13." and "c." do not and
    // count as lost. This concerns above all nested items, which withOwnNumbers passes over; an
    // item that became text is not in shown.
    return number !== undefined && shown.has(id) && !new RegExp(`(?<!\\d)${shown.get(id)}\\D?$`).test(number)
  })
  const paragraphs = format.elements?.['general']?.firstIndent ? counted.map(withoutTypedIndent) : counted
  return {
    paragraphs,
    format,
    leftOut: [
      ...leftOutOf(files),
      ...(reader.hasHiddenText ? (['hidden-text'] as const) : []),
      ...(losesNumbers ? (['list-numbers'] as const) : []),
    ],
  }
}

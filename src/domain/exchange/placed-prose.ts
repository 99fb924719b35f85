import { newParagraph } from '#domain/document/builders'
import { footnoteIdsOf } from '#domain/document/footnotes'
import {
  deleteRange,
  emptyRichText,
  insertWithMarks,
  joinRichTexts,
  richText,
  subRichText,
} from '#domain/document/rich-text'
import type { ElementKind, Paragraph, RichText } from '#domain/document/types'
import {
  endsSentence,
  joinLines,
  linesOfPages,
  mostCommon,
  type PlacedLine,
  type PlacedPage,
  textOfLine,
  withoutMargins,
} from './placed-lines'

/** What stands before an item of a list. */
const marker = /^(?:[•◦▪‣]|\d{1,3}[.)])\s+/

const contentOf = ({ segments }: PlacedLine): RichText =>
  joinRichTexts(
    ' ',
    segments.map(({ content }) => content),
  )

/** Whether a sentence goes on in the next line anywhere. Otherwise each line is a paragraph of its own. */
const hasWrappedLines = (lines: readonly PlacedLine[]) =>
  lines.some(
    (line, index) =>
      index > 0 && /^\p{Ll}/u.test(textOfLine(line)) && !endsSentence.test(textOfLine(lines[index - 1]!)),
  )

const raised = '⁰¹²³⁴⁵⁶⁷⁸⁹'
const raisedNumber = new RegExp(`[${raised}]+`, 'g')
const numberOf = (figures: string) => Number(figures.replace(/./g, (figure) => String(raised.indexOf(figure))))

interface PrintedNote {
  number: number
  paragraph: Paragraph
}

const noteStart = /^(\d{1,4})[.)]?\s+(?=\S)/

/** Small lines at the end of a page, the first of them with a number. */
function partNotes(lines: readonly PlacedLine[], size: number): { text: PlacedLine[]; notes: PrintedNote[] } {
  const text: PlacedLine[] = []
  const notes: PrintedNote[] = []
  const pages: PlacedLine[][] = []
  for (const line of lines) {
    pages[line.page] ??= []
    pages[line.page]!.push(line)
  }
  for (const page of pages.filter(Boolean)) {
    const end = page.findLastIndex((line) => line.size > 0.92 * size) + 1
    const start = page.findIndex((line, index) => index >= end && noteStart.test(textOfLine(line)))
    text.push(...page.slice(0, start < 0 ? undefined : start))
    const small = start < 0 ? [] : page.slice(start)
    const starts = small.flatMap((line, index) => (noteStart.test(textOfLine(line)) ? index : []))
    starts.forEach((from, index) => {
      const content = joinLines(small.slice(from, starts[index + 1]).map(contentOf), 0)
      const [written, number] = noteStart.exec(content.text)!
      notes.push({
        number: Number(number),
        paragraph: newParagraph('footnote', { content: subRichText(content, written.length) }),
      })
    })
  }
  return { text, notes }
}

/** Which notes small figures in the text name: several may stand side by side. Some books count anew on each page. */
function namedBy(figures: string, notes: readonly PrintedNote[], from: number): readonly number[] | undefined {
  if (!figures) return []
  for (let length = Math.min(4, figures.length); length > 0; length--) {
    const number = numberOf(figures.slice(0, length))
    const found = notes.findIndex((note, index) => index >= from && index < from + 5 && note.number === number)
    const others = found < 0 ? undefined : namedBy(figures.slice(length), notes, found + 1)
    if (others) return [found, ...others]
  }
  return undefined
}

function withNotes(paragraphs: readonly Paragraph[], notes: readonly PrintedNote[]): Paragraph[] {
  let next = 0
  const named = paragraphs.map((paragraph) => {
    let content = paragraph.content ?? emptyRichText
    let shift = 0
    for (const { 0: figures, index } of content.text.matchAll(raisedNumber)) {
      const found = namedBy(figures, notes, next)
      if (!found) continue
      next = found.at(-1)! + 1
      content = deleteRange(content, { pos: index - shift, delete: figures })
      for (const [place, note] of found.entries()) {
        const attrs = { footnote: notes[note]!.paragraph.id }
        content = insertWithMarks(content, { pos: index - shift + place, insert: '*', attrs })
      }
      shift += figures.length - found.length
    }
    return { ...paragraph, content }
  })
  const ids = new Set(named.flatMap(footnoteIdsOf))
  return [
    ...named,
    ...notes.map(({ paragraph }) => (ids.has(paragraph.id) ? paragraph : { ...paragraph, kind: 'general' as const })),
  ]
}

/** The largest type is that of the highest headings, unless it is the title's alone. */
function headingKinds(
  groups: readonly (readonly PlacedLine[])[],
  size: number,
): (group: readonly PlacedLine[]) => ElementKind | undefined {
  const sizeOf = ([line]: readonly PlacedLine[]) => Math.round(line!.size)
  const headings = groups.filter(([line]) => line!.size > 1.15 * size)
  const sizes = [...new Set(headings.map(sizeOf))].sort((a, b) => b - a)
  const [largest, second] = headings.filter((group) => sizeOf(group) === sizes[0])
  const isTitled = sizes.length > 1 && largest === groups[0] && !second
  const kinds = [...(isTitled ? ['title'] : []), 'heading-1', 'heading-2', 'heading-3', 'heading-4']
  return (group) => (headings.includes(group) ? (kinds[sizes.indexOf(sizeOf(group))] ?? 'heading-4') : undefined)
}

const startOf = ({ segments }: PlacedLine) => Math.round(segments[0]!.left)
const endOf = ({ segments }: PlacedLine) => segments.at(-1)!.right
const isCut = (line: PlacedLine) => /^\p{Ll}/u.test(textOfLine(line))

/** Where the text of an item begins, behind its sign. */
const textStart = ({ segments: [first, second] }: PlacedLine) => first!.textLeft ?? second?.left ?? first!.left

const shortBy = 12

/** Where the lines of a text stand: all of them, the first ones of its paragraphs, and those of its quotations. */
class Column {
  readonly left: number
  private readonly right: number
  private readonly firstLines: number | undefined
  private readonly rights = new Map<number, number>()

  constructor(private readonly lines: readonly PlacedLine[]) {
    this.left = mostCommon(lines.map(startOf)) ?? 0
    this.right = Math.max(0, ...lines.map(endOf))
    this.firstLines = mostCommon(
      lines.flatMap((line, index) => {
        const next = lines[index + 1]
        const goesOn = next && this.isAtEdge(next) && next.below < 1.4 && endOf(line) >= this.right - shortBy
        return goesOn && !this.isAtEdge(line) ? startOf(line) : []
      }),
    )
  }

  isAtEdge = (line: PlacedLine): boolean => startOf(line) <= this.left + 1

  beginsParagraph = (line: PlacedLine): boolean =>
    this.firstLines !== undefined && Math.abs(startOf(line) - this.firstLines) <= 1

  /** Quotations may end before the rest of the text does. */
  private rightOf(line: PlacedLine): number {
    const left = startOf(line)
    const known = this.rights.get(left)
    if (known !== undefined) return known
    const alike = this.isAtEdge(line) ? [] : this.lines.filter((other) => startOf(other) === left)
    const right = hasWrappedLines(alike) ? Math.max(...alike.map(endOf)) : this.right
    this.rights.set(left, right)
    return right
  }

  isShort = (line: PlacedLine): boolean => endOf(line) < this.rightOf(line) - shortBy

  isCentered(line: PlacedLine): boolean {
    return Math.abs(startOf(line) + endOf(line) - this.left - this.right) < 4
  }
}

/** Headings are bold by themselves. */
function headingText({ text, ranges = [] }: RichText): RichText {
  const bold = ranges.reduce((length, { start, end, attrs }) => (attrs.b ? length + end - start : length), 0)
  if (bold < text.length) return richText(text, ranges)
  return richText(
    text,
    ranges.map((range) => ({ ...range, attrs: { ...range.attrs, b: undefined } })),
  )
}

const opensSpeech = /^[“„"«—–]/

/** Whether a line stands where the paragraph above it would go on. */
function standsBelow(line: PlacedLine, group: readonly PlacedLine[], column: Column): boolean {
  const [first, above] = [group[0]!, group.at(-1)!]
  const isAligned = Math.abs(startOf(line) - startOf(above)) <= 1
  if (marker.test(textOfLine(first)))
    return column.isAtEdge(line) || (group.length > 1 ? isAligned : Math.abs(startOf(line) - textStart(first)) <= 1)
  if (column.isAtEdge(line)) return group.length === 1 || column.isAtEdge(above)
  const isOpen = isCut(line) || !endsSentence.test(textOfLine(above))
  // Some have only their first line at the edge, as in a list of sources.
  return isAligned ? isOpen || !column.beginsParagraph(line) : isOpen && above === first && column.isAtEdge(above)
}

/** A quotation stands further in with all of its lines. */
function isQuoted(group: readonly PlacedLine[], column: Column): boolean {
  const [first] = group
  if (group.some(column.isAtEdge)) return false
  if (group.length > 1) return true
  const isPlain = first!.segments.length === 1 && !column.isCentered(first!) && column.isShort(first!)
  return isPlain && !column.beginsParagraph(first!) && startOf(first!) <= column.left + 10
}

/** How much further in the items of a list within another one stand, at least. */
const smallestStep = 1.7

/** Finds the level of each item by where its text stands, and tells a writer's own numbers from those of a list. */
class OpenLists {
  private readonly open: { left: number; last: number }[] = []

  close(): void {
    this.open.length = 0
  }

  /** Nothing for a number that continues no list. */
  levelOf(left: number, number: number): number | undefined {
    while (this.open.length > 1 && left < this.open.at(-1)!.left - smallestStep) this.open.pop()
    const list = this.open.at(-1)
    const isInner = list !== undefined && left > list.left + smallestStep
    const last = isInner ? 0 : (list?.last ?? 0)
    if (!(Number.isNaN(number) || number === 1 || number === last + 1)) return undefined
    if (list && !isInner) list.last = number
    else this.open.push({ left, last: number })
    return this.open.length - 1
  }
}

/** Reads printed prose: a paragraph begins behind a gap, or with a line that stands further in. */
export function readPlacedProse(pages: readonly PlacedPage[]): Paragraph[] {
  const all = withoutMargins(linesOfPages(pages), pages)
  const size = mostCommon(all.map((line) => Math.round(line.size))) ?? 12
  const { text: lines, notes } = partNotes(all, size)
  const column = new Column(lines)
  const isWrapped = hasWrappedLines(lines)
  const groups: PlacedLine[][] = []
  for (const line of lines) {
    const group = groups.at(-1)
    const above = group?.at(-1)
    const isShort = above !== undefined && column.isShort(above)
    const isPageTurn = line.below === Number.POSITIVE_INFINITY
    const goesOn =
      above !== undefined &&
      isWrapped &&
      Math.round(above.size) === Math.round(line.size) &&
      ((isPageTurn && isCut(line)) || !isShort) &&
      standsBelow(line, group!, column) &&
      (!(marker.test(textOfLine(line)) || (isPageTurn && opensSpeech.test(textOfLine(line)))) ||
        !(isShort || endsSentence.test(textOfLine(above)))) &&
      // Where a page ends nothing else says whether the paragraph does, too.
      (line.below < 1.4 || isPageTurn)
    if (goesOn) group!.push(line)
    else groups.push([line])
  }
  const headingOf = headingKinds(groups, size)
  const lists = new OpenLists()
  const paragraphs = groups.map((group) => {
    const content = joinLines(group.map(contentOf), 0)
    const [sign = ''] = marker.exec(content.text) ?? []
    const number = Number.parseInt(sign, 10)
    const heading = headingOf(group)
    const listLevel = heading || !sign ? undefined : lists.levelOf(textStart(group[0]!), number)
    if (listLevel === undefined) {
      lists.close()
      const isQuote = isWrapped && isQuoted(group, column)
      return newParagraph(heading ?? (isQuote ? 'quote' : 'general'), {
        content: heading ? headingText(content) : content,
      })
    }
    return newParagraph(Number.isNaN(number) ? 'list' : 'list-numbered', {
      content: subRichText(content, sign.length),
      ...(listLevel > 0 && { listLevel }),
    })
  })
  return withNotes(paragraphs, notes)
}

import { newParagraph } from '#domain/document/builders'
import { footnoteIdsOf } from '#domain/document/footnotes'
import { deleteRange, emptyRichText, insertWithMarks, joinRichTexts, subRichText } from '#domain/document/rich-text'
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

/** Reads printed prose: a paragraph begins behind a gap, or with a line that stands further in. */
export function readPlacedProse(pages: readonly PlacedPage[]): Paragraph[] {
  const all = withoutMargins(linesOfPages(pages), pages)
  const size = mostCommon(all.map((line) => Math.round(line.size))) ?? 12
  const { text: lines, notes } = partNotes(all, size)
  const edge = mostCommon(lines.map(({ segments }) => Math.round(segments[0]!.left))) ?? 0
  const right = Math.max(0, ...lines.map(({ segments }) => segments.at(-1)!.right))
  const isWrapped = hasWrappedLines(lines)
  const groups: PlacedLine[][] = []
  for (const line of lines) {
    const above = groups.at(-1)?.at(-1)
    const isShort = above !== undefined && above.segments.at(-1)!.right < right - 12
    const isPageTurn = line.below === Number.POSITIVE_INFINITY
    const isCut = isPageTurn && /^\p{Ll}/u.test(textOfLine(line))
    const goesOn =
      above !== undefined &&
      isWrapped &&
      Math.round(above.size) === Math.round(line.size) &&
      (isCut || !isShort) &&
      segmentStart(line) <= edge + 1 &&
      (!marker.test(textOfLine(line)) || !(isShort || endsSentence.test(textOfLine(above)))) &&
      // Where a page ends nothing else says whether the paragraph does, too.
      (line.below < 1.4 || isPageTurn)
    if (goesOn) groups.at(-1)!.push(line)
    else groups.push([line])
  }
  const headingOf = headingKinds(groups, size)
  let last = 0
  const paragraphs = groups.map((group) => {
    const content = joinLines(group.map(contentOf), 0)
    const heading = headingOf(group)
    if (heading) return newParagraph(heading, { content })
    const [sign = ''] = marker.exec(content.text) ?? []
    const number = Number.parseInt(sign, 10)
    // Any other number at the beginning is the writer's.
    const isItem = sign && (Number.isNaN(number) || number === 1 || number === last + 1)
    last = isItem ? number : 0
    if (isItem) {
      const kind = Number.isNaN(number) ? 'list' : 'list-numbered'
      return newParagraph(kind, { content: subRichText(content, sign.length) })
    }
    return newParagraph('general', { content })
  })
  return withNotes(paragraphs, notes)
}

const segmentStart = ({ segments }: PlacedLine) => Math.round(segments[0]!.left)

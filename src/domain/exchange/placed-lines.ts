import { emptyRichText, joinRichTexts, richText, subRichText } from '#domain/document/rich-text'
import type { RichText } from '#domain/document/types'
import { smallFigures } from './small-figures'

// Text as it stands on paper, brought into lines. Lengths are those of a typewriter: across in characters, down in lines
// of text.

/** A piece of text on a page, in points from the upper left corner to where its letters stand. */
export interface PlacedPiece {
  text: string
  x: number
  y: number
  width: number
  /** Height of the type. */
  size: number
  bold?: boolean
  italic?: boolean
}

export interface PlacedPage {
  width: number
  height: number
  pieces: readonly PlacedPiece[]
}

/** A part of a line that stands apart from the others. */
export interface Segment {
  content: RichText
  left: number
  right: number
  /** Where the text begins behind the sign of a list, if that stands by itself. */
  textLeft?: number
}

export interface PlacedLine {
  segments: readonly Segment[]
  page: number
  /** From the top of the paper, in points. */
  y: number
  /** How far it is below the line before it on its page, in lines: 1 right below it. */
  below: number
  size: number
}

const characterWidth = 7.2
export const endsSentence = /[.!?:]["'”’)]*$/
/** A wider gap than after a sentence parts columns, numbers and marks from the text. */
const widestGap = 2.6

const marksOf = ({ bold, italic }: PlacedPiece) => ({
  ...(bold && { b: true as const }),
  ...(italic && { i: true as const }),
})

const contentOf = (piece: PlacedPiece): RichText =>
  richText(piece.text, [{ start: 0, end: piece.text.length, attrs: marksOf(piece) }])

export function trimmed(content: RichText): RichText {
  const start = content.text.length - content.text.trimStart().length
  return subRichText(content, start, Math.max(0, content.text.trimEnd().length - start))
}

const signOfList = /^(?:[•◦▪‣]|\d{1,3}[.)])$/

/** Pieces that stand side by side; programs place whole lines, words or single letters. */
function segmentsOf(pieces: readonly PlacedPiece[]): Segment[] {
  const segments: { parts: RichText[]; left: number; right: number; textLeft?: number }[] = []
  for (const piece of pieces.filter(({ text }) => text.trim()).toSorted((a, b) => a.x - b.x)) {
    const [left, right] = [piece.x / characterWidth, (piece.x + piece.width) / characterWidth]
    const last = segments.at(-1)
    const gap = last ? left - last.right : 0
    if (!last || gap > widestGap) segments.push({ parts: [contentOf(piece)], left, right })
    else {
      const before = last.parts.at(-1)!.text
      if (last.parts.length === 1 && signOfList.test(before.trim())) last.textLeft = left
      const isApart = gap > 0.3 && !/\s$/.test(before) && !/^\s/.test(piece.text)
      if (isApart) last.parts.push({ text: gap > 1.5 && endsSentence.test(before) ? '  ' : ' ' })
      last.parts.push(contentOf(piece))
      last.right = Math.max(last.right, right)
    }
  }
  return segments.map(({ parts, ...place }) => ({ ...place, content: trimmed(joinRichTexts('', parts)) }))
}

function counted(values: Iterable<number>): [value: number, count: number][] {
  const counts = new Map<number, number>()
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1)
  return [...counts]
}

/** The value that most of them have; of two that are as common, the smaller. */
export const mostCommon = (values: Iterable<number>): number | undefined =>
  counted(values).sort(([a, countA], [b, countB]) => countB - countA || a - b)[0]?.[0]

/** The smallest value that at least one in so many has. */
export const smallestCommon = (values: readonly number[], oneIn: number): number | undefined =>
  counted(values)
    .filter(([, count]) => count * oneIn >= values.length)
    .sort(([a], [b]) => a - b)[0]?.[0]

/** The largest letters of a line say where it stands; smaller figures beside it keep their signs. */
function alignedRow(pieces: readonly PlacedPiece[]): PlacedPiece[] {
  const main = pieces.reduce((largest, piece) => (piece.size > largest.size ? piece : largest))
  const aligned = pieces.map((piece) => {
    const shift = piece.size < 0.85 * main.size ? (piece.y - main.y) / main.size : 0
    const size = shift < -0.1 ? 'superscript' : shift > 0.05 ? 'subscript' : undefined
    return size ? { ...piece, text: smallFigures(piece.text, size) } : piece
  })
  const first = pieces.indexOf(main)
  return [aligned[first]!, ...aligned.filter((_, index) => index !== first)]
}

/** Pieces on one height are a line, even where raised letters stand a little higher. */
function rowsOf(pieces: readonly PlacedPiece[]): PlacedPiece[][] {
  const rows: PlacedPiece[][] = []
  for (const piece of pieces.toSorted((a, b) => a.y - b.y)) {
    if (!piece.text.trim()) continue
    const row = rows.at(-1)
    if (row?.some(({ y, size }) => piece.y - y < Math.max(size / 3, 0.4 * piece.size))) row.push(piece)
    else rows.push([piece])
  }
  return rows.map(alignedRow)
}

/** `isSingleSpaced`: no line stands further from the next than its type is high, unless something ends there. */
export function linesOfPages(pages: readonly PlacedPage[], { isSingleSpaced = false } = {}): PlacedLine[] {
  const rows = pages.flatMap(({ pieces }, page) => rowsOf(pieces).map((pieces) => ({ pieces, page })))
  const steps = rows.flatMap(({ pieces, page }, index) => {
    const above = rows[index - 1]
    return above?.page === page ? Math.round(2 * (pieces[0]!.y - above.pieces[0]!.y)) / 2 : []
  })
  // Short texts have more gaps between paragraphs than lines within them.
  const size = mostCommon(rows.map(({ pieces }) => Math.round(pieces[0]!.size))) ?? 12
  const usual = steps.filter((step) => step >= 8 && step <= (isSingleSpaced ? 1.6 * size : 30))
  const lineHeight = smallestCommon(usual, 10) ?? size
  return rows.map(({ pieces, page }, index) => {
    const { y, size } = pieces[0]!
    const above = rows[index - 1]
    return {
      segments: segmentsOf(pieces),
      page,
      y,
      size,
      below: above?.page === page ? (y - above.pieces[0]!.y) / lineHeight : Number.POSITIVE_INFINITY,
    }
  })
}

export const textOfLine = ({ segments }: PlacedLine): string => segments.map(({ content }) => content.text).join(' ')

/** The outer parts of a paper that only headers and footers stand in, in points. */
const margin = 70

/** The text without what stands around it on every page: numbers, titles, dates. */
export function withoutMargins(lines: readonly PlacedLine[], pages: readonly PlacedPage[]): PlacedLine[] {
  const isOutside = ({ y, page }: PlacedLine) => y < margin || y > pages[page]!.height - margin / 2
  const keyOf = (line: PlacedLine) => `${Math.round(line.y / 4)} ${textOfLine(line).replace(/\d+[A-Z]?/g, '#')}`
  const counts = new Map<string, number>()
  for (const line of lines) if (isOutside(line)) counts.set(keyOf(line), (counts.get(keyOf(line)) ?? 0) + 1)
  const isNumber = (line: PlacedLine) =>
    /^(?:page\s*(?!\s))?[-–(]?\s*[A-Z]?\d+[A-Z]?\s*[-–)]?\.?$/i.test(textOfLine(line))
  const kept = lines.filter((line) => !isOutside(line) || (counts.get(keyOf(line))! < 2 && !isNumber(line)))
  return kept.map((line, index) =>
    kept[index - 1]?.page === line.page ? line : { ...line, below: Number.POSITIVE_INFINITY },
  )
}

/** Whether two blanks follow a full stop, as typists learnt it. */
export function hasWideSentences(lines: readonly PlacedLine[]): boolean {
  const count = (gap: RegExp) => lines.filter((line) => gap.test(textOfLine(line))).length
  return count(/[.!?]["'”’)]* {2}\S/) > count(/[.!?]["'”’)]* \S/)
}

/**
 * A line that ends where the paper's column did goes on in the next one, and so does one before small letters; any other was
 * ended by its writer.
 */
export function joinLines(lines: readonly RichText[], column: number, wideSentences = false): RichText {
  let joined = lines[0] ?? emptyRichText
  for (const [index, line] of lines.slice(1).entries()) {
    const before = lines[index]!.text
    const firstWord = /^\S*/.exec(line.text)![0]
    const gap = wideSentences && endsSentence.test(before) ? '  ' : ' '
    const goesOn = /^\p{Ll}/u.test(firstWord) || before.length + gap.length + firstWord.length > column
    const sign = !goesOn ? '\n' : /\p{L}-$/u.test(before) ? '' : gap
    joined = joinRichTexts(sign, [joined, line])
  }
  return joined
}

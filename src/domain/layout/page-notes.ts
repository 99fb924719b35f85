import {
  type Document,
  type ElementFormat,
  emptyRichText,
  footnoteIdsOf,
  type Paragraph,
  type RichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { withCitations } from '#domain/notes/citations'
import type { LayoutFormat } from './layout-format'
import { layOutParagraph, type Row } from './row'

/** How footnotes stand at the foot of a page. Their width counts characters of their own size. */
export const footnoteFormat = {
  fontScale: 0.85,
  lineHeight: 1.45,
  indent: 3,
  width: 72,
  spaceBefore: 0.4,
} satisfies ElementFormat

const lineHeight = footnoteFormat.fontScale * footnoteFormat.lineHeight
/** Between the text and the first note, with the short line in it. */
const spaceAboveFirst = 1.5
/** The short line between text and notes: how far below the text it is, and how many characters long. */
export const footnoteRule = { top: 0.8, width: 20 }
/** So much of a note stands on the page that refers to it, whatever goes on on the next one. */
const fewestLines = 2
/** However much the notes have to say, a page keeps room for the text. */
const largestShare = 0.7

/** What of a footnote stands on a page. */
export interface PageNote {
  id: Id
  /** As it is read. */
  content: RichText
  /** Counted from 0. */
  page: number
  lines: readonly string[]
  /** Which of its lines. */
  from: number
  to: number
}

/** A footnote, and where in a paragraph's text its number stands. */
export interface Note {
  offset: number
  row: Row
}

/** For each paragraph the notes that it is the first to refer to; nothing in a document without any. */
export type Notes = readonly (readonly Note[])[]

const laidOut = new WeakMap<Paragraph, { format: LayoutFormat; row: Row }>()

function rowOf(paragraph: Paragraph, format: LayoutFormat): Row {
  const known = laidOut.get(paragraph)
  if (known?.format === format) return known.row
  const row = layOutParagraph({ ...paragraph, format: footnoteFormat }, format)
  laidOut.set(paragraph, { format, row })
  return row
}

const noNotes: readonly Note[] = []

export function readNotes(rows: readonly Row[], document: Document, format: LayoutFormat): Notes | undefined {
  if (!format.footnoteLabels) return undefined
  const seen = new Set<Id>()
  return rows.map(({ paragraph }) => {
    if (!paragraph.content?.ranges || footnoteIdsOf(paragraph).length === 0) return noNotes
    return paragraph.content.ranges.flatMap(({ start, attrs: { footnote } }) => {
      const note = footnote && !seen.has(footnote) ? document.paragraphs[footnote] : undefined
      if (!note) return []
      seen.add(note.id)
      return [{ offset: start, row: rowOf(withCitations(document, note), format) }]
    })
  })
}

export const sameNotes = (a: readonly Note[], b: readonly Note[]): boolean =>
  a === b ||
  (a.length === b.length && a.every(({ offset, row }, index) => b[index]!.offset === offset && b[index]!.row === row))

/** Where a page's notes stand. */
export interface Foot {
  /** Lines that they have taken from the text of the page. */
  taken: number
  /** The same for the pages behind it, on which they go on. */
  ahead: readonly number[]
}

export const emptyFoot: Foot = { taken: 0, ahead: [] }

const spaceAbove = (taken: number) => (taken ? footnoteFormat.spaceBefore : spaceAboveFirst)

/** What a page must have left for these notes: all but the last are whole, and that one begins. */
export function leastRoom(notes: readonly Note[], { taken, ahead }: Foot): number {
  // Where notes go on on the next page, others follow them there.
  if (!notes.length || ahead.length) return 0
  return notes.reduce((room, { row }, index) => {
    const { length } = row.lines
    const lines = index === notes.length - 1 ? Math.min(fewestLines, length) : length
    return room + spaceAbove(taken + room) + lines * lineHeight
  }, 0)
}

interface PageFoot {
  page: number
  /** Lines that the page has left. */
  left: number
  foot: Foot
}

/** Puts notes at the foot of a page, and what has no room there at that of the next ones. */
export function putNotes(place: PageFoot, notes: readonly Note[], pageLines: number) {
  const put: PageNote[] = []
  let { left } = place
  let { taken } = place.foot
  const ahead = [...place.foot.ahead]
  for (const { row } of notes) {
    const { lines, paragraph } = row
    const { id, content = emptyRichText } = paragraph
    let from = 0
    while (from < lines.length) {
      const isHere = ahead.length === 0
      const before = isHere ? taken : ahead.at(-1)!
      const room = (isHere ? left : largestShare * pageLines - before) - spaceAbove(before)
      const rest = lines.length - from
      const fitting = Math.min(rest, Math.floor(room / lineHeight + 1e-6))
      if (fitting >= Math.min(fewestLines, rest)) {
        const height = spaceAbove(before) + fitting * lineHeight
        put.push({ id, content, page: place.page + ahead.length, lines, from, to: from + fitting })
        from += fitting
        if (isHere) {
          taken += height
          left -= height
        } else ahead[ahead.length - 1] = before + height
      }
      if (from < lines.length) ahead.push(0)
    }
  }
  // The text goes on where its next note can stand.
  if (ahead.length && !place.foot.ahead.length) [taken, left] = [taken + left, 0]
  return { put, left, foot: { taken, ahead } }
}

/** The notes of a page from the top of the first to the foot of the page, in lines. */
export function placeNotes(notes: readonly PageNote[]): { height: number; tops: readonly number[] } {
  let height = 0
  const tops = notes.map(({ from, to }) => {
    const top = height + spaceAbove(height)
    height = top + (to - from) * lineHeight
    return top
  })
  return { height, tops }
}

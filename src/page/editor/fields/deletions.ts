import { markedText } from '#domain/compare'
import { type RichText, richTextRuns } from '#domain/document'
import { forcedBreaks } from './forced-breaks'
import type { FieldLayout } from './layout-plugin'

/** What was taken out of a text, drawn at its place there. It is no part of the text. */
export interface Deletion {
  offset: number
  text: string
  /** Offsets in it at which a line has to begin. */
  breaks: readonly number[]
  className: string
}

/** An older wording, as far as it is gone, and the class that gives it its colour. */
export interface TextBefore {
  content: RichText
  className: string
}

type LineBreaker = (content: RichText) => readonly string[]

/** Lines of a text together with what was taken out of it: that takes room, and what follows moves on. */
export function linesWithDeletions(
  content: RichText,
  { content: before, className }: TextBefore,
  linesOf: LineBreaker,
  areMeasured: boolean,
): Required<Pick<FieldLayout, 'lines' | 'rows' | 'breaks' | 'deletions'>> {
  const marked = markedText(before, content, { noInsertions: true })
  const markedLines = linesOf(marked)
  const allBreaks = forcedBreaks(markedLines, areMeasured)
  const ends = markedLines.map(() => 0)
  const breaks: number[] = []
  const deletions: Deletion[] = []
  let [offset, place, line, lineEnd] = [0, 0, 0, markedLines[0]?.length ?? 0]
  for (const { text, attrs } of richTextRuns(marked)) {
    const here = allBreaks.filter((at) => at >= place && at < place + text.length).map((at) => at - place)
    if (attrs.del) deletions.push({ offset, text, breaks: here, className })
    else breaks.push(...here.map((at) => offset + at))
    for (let rest = text.length; rest > 0; ) {
      if (place === lineEnd) lineEnd += markedLines[++line]!.length
      const step = Math.min(rest, lineEnd - place)
      if (!attrs.del) offset += step
      ends[line] = offset
      place += step
      rest -= step
    }
  }
  const all = ends.map((end, row) => ({ line: content.text.slice(ends[row - 1] ?? 0, end), row }))
  // Where all of a line was taken out, the caret has no place.
  const kept = content.text === '' ? all.slice(0, 1) : all.filter(({ line }) => line !== '')
  return { lines: kept.map(({ line }) => line), rows: kept.map(({ row }) => row), breaks, deletions }
}

/** The text of a deletion in the lines that it takes. */
export const deletedLines = ({ text, breaks }: Deletion): string[] =>
  [0, ...breaks].map((start, index) => text.slice(start, breaks[index]))

import { changeMarksInRange, emptyRichText, type Paragraph, type RichText } from '#domain/document'

/** What stands in the margin beside a line whose text has changed. */
function lineMark({ ranges }: RichText, start: number, end: number): string {
  if (!ranges) return ''
  const kinds = changeMarksInRange(ranges, start, end)
  if (kinds.has('revised-mark') || (kinds.has('ins') && kinds.has('del'))) return '*'
  return kinds.has('ins') ? '+' : kinds.has('del') ? '-' : ''
}

/**
 * The marks in the margin, one for each line and '' where there is none. `star` takes the place of whatever mark there
 * is.
 */
export function revisionMarks(
  paragraph: Paragraph,
  lines: readonly string[],
  { star }: { star?: string } = {},
): string[] {
  const { content = emptyRichText, ins, del, changed, deletionFollows } = paragraph
  let start = 0
  const marks = lines.map(({ length }) => {
    const mark = ins ? '+' : del ? '-' : lineMark(content, start, start + length)
    start += length
    return mark
  })
  if (changed && marks.every((mark) => !mark)) marks[0] = '*'
  if (deletionFollows && !marks.at(-1)?.includes('*')) marks[marks.length - 1] += '*'
  return marks.map((mark) => (mark && star) || mark)
}

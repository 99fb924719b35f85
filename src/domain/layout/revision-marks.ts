import { changeMarksInRange, hasColumns, type Paragraph, type RichText, textsOf } from '#domain/document'
import { columnLines } from './lines'

/** What stands in the margin beside a line whose text has changed. */
function lineMark({ ranges }: RichText, start: number, end: number): string {
  if (!ranges) return ''
  const kinds = changeMarksInRange(ranges, start, end)
  if (kinds.has('revised-mark') || (kinds.has('ins') && kinds.has('del'))) return '*'
  return kinds.has('ins') ? '+' : kinds.has('del') ? '-' : ''
}

function textMarks(content: RichText | undefined, lines: readonly string[]): string[] {
  let start = 0
  return lines.map((line) => {
    // What is written behind a full line begins with a blank at its end, which nobody finds there.
    const mark = content ? lineMark(content, start, start + line.trimEnd().length) : ''
    start += line.length
    return mark
  })
}

/** Each line across two columns has what changed in either of them. */
function columnMarks(paragraph: Paragraph): string[] {
  const { left, right } = columnLines(paragraph)
  const { character, content, rightCharacter, rightContent } = paragraph
  const sides = [
    [...textMarks(character, left.cue), ...textMarks(content, left.text)],
    [...textMarks(rightCharacter, right.cue), ...textMarks(rightContent, right.text)],
  ]
  return Array.from({ length: Math.max(...sides.map(({ length }) => length)) }, (_, line) => {
    const kinds = new Set(sides.flatMap((marks) => marks[line] || []))
    return kinds.size > 1 ? '*' : [...kinds].join('')
  })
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
  const { content, ins, del, changed, deletionFollows } = paragraph
  const inText = hasColumns(paragraph) ? columnMarks(paragraph) : textMarks(content, lines)
  const marks = inText.map((mark) => (ins ? '+' : del ? '-' : mark))
  const leftNoTrace = () => !textsOf(paragraph).some((text) => lineMark(text, 0, text.text.length))
  if (changed && marks.every((mark) => !mark) && leftNoTrace()) marks[0] = '*'
  if (deletionFollows && !marks.at(-1)?.includes('*')) marks[marks.length - 1] += '*'
  return marks.map((mark) => (mark && star) || mark)
}

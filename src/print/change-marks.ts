import {
  type Attributes,
  changeMarksInRange,
  cursorColors,
  type Paragraph,
  type RichText,
  revisionTextColors,
} from '#domain/document'
import type { PdfOptions } from './request'
import type { TextStyle } from './sheet'

export type MarkOptions = Pick<
  PdfOptions,
  'showStars' | 'star' | 'colorText' | 'colorMode' | 'revisionColor' | 'authorColors'
>

/** What stands in the margin beside a line whose text has changed. */
function lineMark({ ranges }: RichText, start: number, end: number): string {
  const kinds = changeMarksInRange(ranges, start, end)
  if (kinds.has('revised-mark') || (kinds.has('ins') && kinds.has('del'))) return '*'
  return kinds.has('ins') ? '+' : kinds.has('del') ? '-' : ''
}

/**
 * The marks in the margin, one for each line and '' where there is none. `star` takes the place of whatever mark there
 * is.
 */
export function revisionMarks(paragraph: Paragraph, lines: readonly string[], { star }: MarkOptions): string[] {
  const { content = { text: '' }, ins, del, changed, deletionFollows } = paragraph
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

const deletedStyle: TextStyle = { strike: true, color: '#ba5b62', background: '#fcdddc' }

const lookUp = (table: Readonly<Record<string, string>>, name: unknown): string | undefined =>
  typeof name === 'string' && Object.hasOwn(table, name) ? table[name] : undefined

const authorColor = (name: string | undefined) =>
  (Object.entries(cursorColors).find(([own]) => own === name)?.[1] ?? cursorColors.teal).light

/** How changed text is told from the rest; nothing for text that stands as it was. */
export function changeStyle(paragraph: Paragraph, options: MarkOptions): (attrs: Attributes) => TextStyle | undefined {
  const { colorText, colorMode = 'by-author', revisionColor = 'blue', authorColors = {} } = options
  const isColored = colorText && colorMode !== 'none'

  function insertedColor(attrs: Attributes): string | undefined {
    const who = attrs['revised-mark'] ?? attrs.ins ?? paragraph.ins
    if (colorMode === 'by-type') return cursorColors.green.light
    if (colorMode === 'by-author') return authorColor(lookUp(authorColors, who))
    const revision = attrs['ins-revision'] ?? paragraph.insRevision ?? who
    const name = colorMode === 'by-blue' || !lookUp(revisionTextColors, revision) ? revisionColor : revision
    return name === 'white' ? undefined : lookUp(revisionTextColors, name)
  }

  return (attrs) => {
    if (attrs['hidden-change']) return undefined
    if (attrs.del || paragraph.del) return isColored ? deletedStyle : { strike: true }
    if (!isColored || !(attrs.ins || attrs['revised-mark'] || paragraph.ins)) return undefined
    const color = insertedColor(attrs)
    return color ? { color } : undefined
  }
}

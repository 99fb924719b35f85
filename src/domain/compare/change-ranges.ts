import { emptyRichText, type Paragraph, richTextOf, type TextSpan } from '#domain/document'

type Span = readonly [start: number, end: number]

/** Where in a paragraph's text changes are marked. Positions count the text as it reads, without what was deleted. */
export interface ChangeRanges {
  inserted: readonly Span[]
  /** With the length that the deleted text has. */
  deleted: readonly Span[]
}

export function changeRanges(
  paragraph: Paragraph,
  { field, start: from = 0, end: to = Number.POSITIVE_INFINITY }: Partial<TextSpan> = {},
): ChangeRanges {
  const content = richTextOf(paragraph, field) ?? emptyRichText
  const inserted: Span[] = []
  const deleted: Span[] = []
  let deletedLength = 0
  for (const { start, end: rangeEnd, attrs } of content.ranges ?? []) {
    const end = Math.min(rangeEnd, to)
    if (start >= end) break
    const before = deletedLength
    if (attrs.del) deletedLength += end - start
    if (end <= from) continue
    if (attrs.del) deleted.push([start - before, end - before])
    if (attrs.ins && !attrs['hidden-change']) inserted.push([Math.max(start, from) - before, end - before])
  }
  return { inserted, deleted }
}

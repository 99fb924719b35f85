import { emptyRichText, type Paragraph, richTextRuns } from '#domain/document'

export type Span = readonly [start: number, end: number]

/**
 * Where in a paragraph's text changes are marked. Positions count the text as it reads, without what was deleted; only
 * `all` counts every character.
 */
export interface ChangeRanges {
  inserted: readonly Span[]
  revised: readonly Span[]
  hidden: readonly Span[]
  /** With the length that the deleted text has. */
  deleted: readonly Span[]
  all: readonly Span[]
  deletedLength: number
}

export function changeRanges(
  { content = emptyRichText }: Paragraph,
  { start: from = 0, end: to = content.text.length }: { start?: number; end?: number } = {},
): ChangeRanges {
  const found = { inserted: [], revised: [], hidden: [], deleted: [], all: [] } as Record<
    Exclude<keyof ChangeRanges, 'deletedLength'>,
    Span[]
  >
  let deletedLength = 0
  for (const { start, end: rangeEnd, attrs } of content.ranges ?? []) {
    const end = Math.min(rangeEnd, to)
    if (start >= end) break
    const before = deletedLength
    if (attrs.del) deletedLength += end - start
    if (end <= from) continue
    const shown: Span = [Math.max(start, from) - before, end - before]
    found.all.push([start, end])
    if (attrs.del) found.deleted.push([start - before, end - before])
    if (attrs.ins && !attrs['hidden-change']) found.inserted.push(shown)
    if (attrs['revised-mark']) found.revised.push(shown)
    if (attrs['hidden-change']) found.hidden.push(shown)
  }
  return { ...found, deletedLength }
}

export interface SelectedChange {
  kind: 'ins' | 'del'
  /** In the text as it reads; of deleted text, where it begins and where it would end. */
  start: number
  end: number
  text: string
}

/** The changes that a selection in the text as it reads touches. */
export function changesInRange({ content = emptyRichText }: Paragraph, from: number, to: number): SelectedChange[] {
  const found: SelectedChange[] = []
  let start = 0
  for (const { text, attrs } of richTextRuns(content)) {
    const end = start + text.length
    const kind = attrs.del ? 'del' : attrs.ins ? 'ins' : undefined
    const isTouched = attrs.del ? start >= from && start <= to : start < to && end > from
    if (kind && isTouched) found.push({ kind, start, end, text })
    if (!attrs.del) start = end
  }
  return found
}

import { emptyRichText, type Paragraph, type RichText, richTextOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { diffToChangeMarks, type OpOf, type TextOp } from '#domain/operations'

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

export interface ChangeMarkOptions {
  owner?: string | true
  revision?: string
  noInsertions?: boolean
  noDeletions?: boolean
  /** Changes that were marked before and don't show: what begins where one of them does gets no mark. */
  hiddenChanges?: Readonly<Record<Id, Pick<ChangeRanges, 'inserted' | 'deleted'>>>
}

const textOf = (paragraph: Paragraph, field: string) =>
  (richTextOf(paragraph, field) as RichText | undefined)?.text ?? ''

/** The operation that shows in the newer paragraph what has changed in a text; nothing when the letters are the same. */
export function changeMarksOp(
  field: string,
  older: Paragraph,
  newer: Paragraph,
  { owner, revision, noInsertions, noDeletions, hiddenChanges = {} }: ChangeMarkOptions = {},
): OpOf<'change-content'> | undefined {
  const { insOps, delOps } = diffToChangeMarks(textOf(older, field), textOf(newer, field), owner, revision)
  const hidden = hiddenChanges[newer.id]
  const isShown =
    (spans: readonly Span[] = []) =>
    ({ pos }: TextOp) =>
      !spans.some(([start]) => start === pos)
  const textOps = [
    ...(noInsertions ? [] : insOps.filter(isShown(hidden?.inserted))),
    ...(noDeletions ? [] : delOps.filter(isShown(hidden?.deleted))),
  ]
  return textOps.length > 0 ? ['change-content', { id: older.id, field, textOps }] : undefined
}

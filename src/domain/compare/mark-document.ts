import {
  type Document,
  emptyRichText,
  mainOrder,
  type OrderPath,
  type Paragraph,
  type RichText,
  richtextKeys,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { applyTextOps, type TextOp } from '#domain/operations'
import { keyText, updateAt, valueAt } from '#domain/paths'
import { type ChangeMarkOptions, changeMarksOp } from './change-ranges'
import { compareDocuments, type DocumentDiff } from './documents'
import { diffOrderedIds, type OrderedIdsDiff } from './ordered-ids'

export interface MarkOptions extends ChangeMarkOptions {
  /** What is known to differ; found out otherwise. */
  diff?: DocumentDiff
  orderPath?: OrderPath | undefined
  /** Whose change a paragraph's is, and of which revision, where that isn't the same for all. */
  paragraphChanges?: Readonly<Record<Id, { owner?: string; revision?: string }>> | undefined
  /** Without marks of deletions, deleted scene headings stay in the order all the same, unless they are to go, too. */
  dropDeletedHeadings?: boolean
}

/** One list out of two: what was deleted stays where it was. Nothing when the lists don't fit together. */
function mergedOrder(older: readonly Id[], newer: readonly Id[], diff: OrderedIdsDiff): Id[] | undefined {
  const merged: Id[] = []
  let [at, place] = [0, 0]
  while (at < older.length || place < newer.length) {
    const [old, next] = [older[at], newer[place]]
    if (old === next || (next !== undefined && (diff.added.has(next) || diff.moved.has(next)))) {
      merged.push(next!)
      place += 1
      if (old === next) at += 1
    } else if (old !== undefined && diff.removed.has(old)) {
      merged.push(old)
      at += 1
    } else if (old !== undefined && diff.moved.has(old)) at += 1
    else return undefined
  }
  return merged
}

/** The last one of each run of paragraphs that stayed with deleted ones right behind it. */
function beforeDeletions(older: readonly Id[], newer: readonly Id[]): Id[] {
  const now = new Set(newer)
  return older.filter((id, index) => now.has(id) && index + 1 < older.length && !now.has(older[index + 1]!))
}

/**
 * The newer version of a document, in which every change since the older one is marked and what was deleted has come
 * back. Nothing when their orders don't fit together.
 */
export function markDocumentChanges(
  older: Document,
  newer: Document,
  { diff = compareDocuments(older, newer), orderPath = mainOrder, paragraphChanges = {}, ...options }: MarkOptions = {},
): Document | undefined {
  const idsIn = (document: Document) => (valueAt({ document }, orderPath) as readonly Id[] | undefined) ?? []
  const [before, now] = [idsIn(older), idsIn(newer)]
  const orders = diffOrderedIds(before, now, diff)
  const merged = mergedOrder(before, now, orders)
  if (!merged) return undefined

  const { noInsertions, noDeletions, dropDeletedHeadings, hiddenChanges = {} } = options
  const changeOf = (id: Id) => {
    const { owner = options.owner, revision = options.revision } = paragraphChanges[id] ?? {}
    return { owner: owner ?? true, revision }
  }
  const paragraphs: Record<Id, Paragraph> = { ...older.paragraphs, ...newer.paragraphs }
  const mark = (ids: Iterable<Id>, fields: (id: Id) => Partial<Paragraph>) => {
    for (const id of ids) if (paragraphs[id]) paragraphs[id] = { ...paragraphs[id], ...fields(id) }
  }
  const inserted = [...orders.added].filter((id) => !noInsertions && !hiddenChanges[id])
  const place = { [keyText(orderPath)]: true }
  const [beatsBefore, beatsNow] = [new Set(older.outline?.beats), new Set(newer.outline?.beats)]
  mark(
    [...beatsBefore].filter((id) => !beatsNow.has(id)),
    () => ({ del: true }),
  )
  mark(
    [...beatsNow].filter((id) => !beatsBefore.has(id)),
    () => ({ ins: true }),
  )
  mark(inserted, (id) => {
    const { owner, revision } = changeOf(id)
    return { ins: owner, ...(revision && { insRevision: revision }) }
  })
  mark(orders.deleted, (id) => {
    const { owner, revision } = changeOf(id)
    return { del: owner, ...(revision && { delRevision: revision }) }
  })
  mark(orders.moved, () => ({ moved: true }))
  mark(orders.movedOut, () => ({ movedOut: place }))
  mark(orders.movedIn, () => ({ movedIn: place }))
  mark(beforeDeletions(before, now), () => ({ deletionFollows: true }))

  // Each text by itself: thousands of them may have changed, and an operation would copy the whole document.
  const markText = (id: Id, field: string, textOps: readonly TextOp[] = []) => {
    const { [field]: text = emptyRichText, ...rest } = paragraphs[id]!
    if (textOps.length) paragraphs[id] = { ...rest, [field]: applyTextOps(text as RichText, textOps) } as Paragraph
  }
  for (const id of new Set([...diff.contentChanged, ...Object.keys(diff.changedFieldTexts)])) {
    const [old, paragraph] = [older.paragraphs[id], newer.paragraphs[id]]
    if (!old || !paragraph || orders.added.has(id) || orders.removed.has(id)) continue
    const change = changeOf(id)
    const attrs = { ins: change.owner, ...(change.revision && { 'ins-revision': change.revision }) }
    const revised = (paragraph.content?.ranges ?? []).filter((range) => range.attrs['revised-mark'])
    markText(
      id,
      'content',
      revised.map(({ start, end }) => ({ pos: start, retain: end - start, attrs })),
    )
    for (const field of richtextKeys(paragraph))
      markText(id, field, changeMarksOp(field, old, paragraph, { ...options, ...change })?.[1].textOps)
    mark([id], () => ({ changed: true }))
  }

  const staysOut = (id: Id) => {
    if (!orders.removed.has(id)) return false
    return !!hiddenChanges[id] || (!!noDeletions && (!!dropDeletedHeadings || paragraphs[id]?.kind !== 'scene'))
  }
  return updateAt({ document: { ...newer, paragraphs } }, orderPath, () => merged.filter((id) => !staysOut(id)))
    .document
}

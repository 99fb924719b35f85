import {
  type Document,
  emptyRichText,
  mainOrder,
  markRange,
  type OrderPath,
  orderIds,
  type Paragraph,
  type RichText,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { withLiveCitations } from '#domain/notes'
import { keyText, updateAt } from '#domain/paths'
import { type ChangeMarkOptions, markedText } from './change-marks'
import type { ChangeRanges } from './change-ranges'
import { cutAlike } from './cut-alike'
import { diffOrderedIds, type OrderedIdsDiff } from './ordered-ids'

export interface MarkOptions extends ChangeMarkOptions {
  orderPath?: OrderPath
  /** By `hiddenPlace`. */
  hiddenChanges?: Readonly<Record<string, ChangeRanges>>
  /** Paragraphs that somebody is known to have moved. */
  moved?: ReadonlySet<Id>
  /** Whose change a paragraph's is, and of which revision, where that isn't the same for all. */
  paragraphChanges?: Readonly<Record<Id, { owner?: string; revision?: string }>>
  /** Without marks of deletions, deleted scene headings stay in the order all the same, unless they are to go, too. */
  dropDeletedHeadings?: boolean
}

/** One list out of two: what was deleted stays where it was. */
export function mergedOrder(older: readonly Id[], newer: readonly Id[], diff: OrderedIdsDiff): Id[] {
  const merged: Id[] = []
  let at = 0
  const takeRemoved = () => {
    for (; at < older.length && (diff.removed.has(older[at]!) || diff.moved.has(older[at]!)); at++)
      if (diff.removed.has(older[at]!)) merged.push(older[at]!)
  }
  for (const id of newer) {
    if (!diff.added.has(id) && !diff.moved.has(id)) {
      takeRemoved()
      at += 1
    }
    merged.push(id)
  }
  takeRemoved()
  return merged
}

/** The last one of each run of paragraphs that stayed with deleted ones right behind it. */
function beforeDeletions(older: readonly Id[], newer: readonly Id[]): Id[] {
  const now = new Set(newer)
  return older.filter((id, index) => now.has(id) && index + 1 < older.length && !now.has(older[index + 1]!))
}

type ChangeOwner = { owner: string | true; revision: string | undefined }

const changeOwner = ({ paragraphChanges = {}, ...options }: MarkOptions, id: Id): ChangeOwner => {
  const { owner = options.owner, revision = options.revision } = paragraphChanges[id] ?? {}
  return { owner: owner ?? true, revision }
}

/** Text that was said to be revised counts as written by whoever changed the paragraph. */
function withRevisedMarks(text: RichText, { owner, revision }: ChangeOwner) {
  const attrs = { ins: owner, ...(revision && { 'ins-revision': revision }) }
  return (text.ranges ?? [])
    .filter((range) => range.attrs['revised-mark'])
    .reduce((marked, { start, end }) => markRange(marked, start, end - start, attrs), text)
}

/** Where what is hidden in a text is kept. */
export const hiddenPlace = (id: Id, field: string): string => (field === 'content' ? id : keyText([id, field]))

export const hasOtherText = (a: Paragraph, b: Paragraph) =>
  richtextKeys(b).some((field) => richTextOf(a, field)?.text !== richTextOf(b, field)?.text)

/** A paragraph that both versions have, with its changed words marked and the deleted ones back. */
function withTextMarks(old: Paragraph, paragraph: Paragraph, options: MarkOptions): Paragraph {
  if (!hasOtherText(old, paragraph)) return paragraph
  const { id } = paragraph
  const change = changeOwner(options, id)
  const marked: Paragraph = { ...paragraph, changed: true }
  for (const field of richtextKeys(paragraph)) {
    const [before, text] = [richTextOf(old, field) ?? emptyRichText, richTextOf(paragraph, field) ?? emptyRichText]
    if (before.text === text.text) continue
    const own = withRevisedMarks(text, change)
    marked[field] = markedText(before, own, { ...options, ...change }, options.hiddenChanges?.[hiddenPlace(id, field)])
  }
  return marked
}

/**
 * The newer version of a document, in which every change since the older one is marked and what was deleted has come
 * back.
 */
export function markDocumentChanges(uncut: Document, newer: Document, options: MarkOptions = {}): Document {
  const older = withLiveCitations(cutAlike(uncut, newer))
  const { orderPath = mainOrder, moved } = options
  const [before, now] = [orderIds({ document: older }, orderPath), orderIds({ document: newer }, orderPath)]
  const orders = diffOrderedIds(older, newer, orderPath, moved)
  const merged = mergedOrder(before, now, orders)

  const { noInsertions, noDeletions, dropDeletedHeadings, hiddenChanges = {} } = options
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
    const { owner, revision } = changeOwner(options, id)
    return { ins: owner, ...(revision && { insRevision: revision }) }
  })
  mark(orders.deleted, (id) => {
    const { owner, revision } = changeOwner(options, id)
    return { del: owner, ...(revision && { delRevision: revision }) }
  })
  mark(orders.moved, () => ({ moved: true }))
  mark(orders.movedOut, () => ({ movedOut: place }))
  mark(orders.movedIn, () => ({ movedIn: place }))
  mark(beforeDeletions(before, now), () => ({ deletionFollows: true }))

  for (const id in newer.paragraphs) {
    const old = older.paragraphs[id]
    if (old && old !== newer.paragraphs[id] && !orders.added.has(id))
      paragraphs[id] = withTextMarks(old, paragraphs[id]!, options)
  }

  const staysOut = (id: Id) => {
    if (!orders.removed.has(id)) return false
    return !!hiddenChanges[id] || (!!noDeletions && (!!dropDeletedHeadings || paragraphs[id]?.kind !== 'scene'))
  }
  const order = merged.filter((id) => !staysOut(id))
  return updateAt({ document: { ...newer, paragraphs } }, orderPath, () => order).document
}

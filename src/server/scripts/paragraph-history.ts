/*
 * Rebuilds the history of a single paragraph from the change log of its draft. Each logged
 * operation is first narrowed to what it did to that paragraph; the edits that remain become
 * successive versions, with typing steps left out. One stretch of those versions is then answered,
 * each written as its difference from the one before. Where the edits found don't begin with an
 * insertion, the earliest snapshot of the draft supplies one.
 */
import { emptyRichText, type Paragraph } from '#domain/document'
import { equal } from '#domain/equal'
import { paragraphVersions, withoutTyping } from '#domain/history'
import { contentDiffOps, type ParagraphOp } from '#domain/operations'
import type { HistoryEntry, HistoryPart, Id, Version } from '#protocol'
import type { Store } from '../store/store'
import { changesNaming } from '../sync/change-log'
import { documentAt, type StoredVersion, storeToRead } from '../sync/stored-version'
import { historyEntry } from './history'
import { partOfHistory } from './history-parts'

const insertion = (paragraph: Paragraph): ParagraphOp => ['insert-paragraphs-after', { paragraphs: [paragraph] }]

/** What an operation did to one paragraph, as operations on it alone. A move leaves its text as it is. */
function partFor(id: Id, op: ParagraphOp): ParagraphOp[] | undefined {
  const [kind, params] = op
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      const paragraph = params.paragraphs.find((other) => other.id === id)
      if (!paragraph) return undefined
      // An empty list isn't the same as undefined here: it says the paragraph was touched though
      // its own data stayed the same, while undefined says the operation had nothing to do with
      // it. `editsOf` relies on that difference.
      return params.orderOnly ? [] : [[kind, { paragraphs: [paragraph] }]]
    }
    case 'change-content':
    case 'set-fields':
      return params.id === id ? [op] : undefined
    case 'split':
      if (params.secondParagraph.id === id) return [insertion(params.secondParagraph)]
      // The first half keeps its id and just loses the text behind the cut, so for it a split is a
      // content change; the second half comes into being by it. A merge is the mirror image:
      // removal for the second, added text for the target.
      return params.id === id ? [['change-content', { id, textOps: params.cutOps }]] : undefined
    case 'merge':
      if (params.secondParagraph.id === id)
        return [['remove-paragraphs-after', { paragraphs: [params.secondParagraph] }]]
      return params.target === id ? [['change-content', { id, textOps: params.joinOps }]] : undefined
    case 'paragraphs/move':
      return params.ids.includes(id) ? [] : undefined
  }
}

/** Everything that happened to a paragraph, oldest first, beginning with how it came to be. */
function editsOf(store: Store, draftId: Id, id: Id, upTo: Version): HistoryEntry[] {
  const entries = changesNaming(store, draftId, id, upTo).flatMap((change) => {
    const parts = change.ops.flat().map((op) => partFor(id, op))
    // A change that only moved the paragraph gives `[[]]`, passes this check and stays as an entry
    // without operations.
    if (parts.every((part) => part === undefined)) return []
    return [{ ...historyEntry(change), ops: parts.flatMap((part) => part ?? []) }]
  })
  const [first] = entries[0]?.ops ?? []
  if (first?.[0] === 'insert-paragraphs-after') return entries
  // The log doesn't tell how the paragraph began, so it is taken to have been in the first
  // snapshot already. If it isn't there either, the entries go out without a beginning.
  const start = store.first('snapshots', 'draftId = ? ORDER BY changeId LIMIT 1', draftId)
  const original = start && documentAt(store, draftId, start.changeId).paragraphs[id]
  if (!start || !original) return entries
  const { changeId, authorId = '', createdAt } = start
  return [{ id: String(changeId), accountId: authorId, time: createdAt, ops: [insertion(original)] }, ...entries]
}

/** From one version of a paragraph to a later one; its text comes first, where that has changed. */
function opsBetween(from: Paragraph | undefined, to: Paragraph): ParagraphOp[] {
  if (!from) return [insertion(to)]
  const { content: before = emptyRichText, ...old } = from
  const { content: after = emptyRichText, ...next } = to
  const textOps = contentDiffOps(before, after)
  // Keys of both sides are compared, so a field that was dropped counts as well: from `{ a: 1 }`
  // to `{}` gives old `{ a: 1 }` and new `{ a: undefined }`.
  const fields = Object.keys({ ...old, ...next }).filter((key) => !equal(old[key], next[key]))
  const only = (values: Readonly<Record<string, unknown>>) =>
    Object.fromEntries(fields.map((key) => [key, values[key]]))
  return [
    ...(textOps.length > 0 ? [['change-content', { id: to.id, textOps }] as const] : []),
    ...(fields.length > 0 ? [['set-fields', { id: to.id, old: only(old), new: only(next) }] as const] : []),
  ]
}

interface HistoryJob {
  stored: Extract<StoredVersion, { file: string }>
  paragraphId: Id
  before?: number
}

/** Versions of a paragraph, without the steps of somebody's typing. The first entry brings it as it was then. */
export function paragraphHistory({ stored, paragraphId, before }: HistoryJob): HistoryPart<HistoryEntry> {
  const store = storeToRead(stored.file)
  const edits = store.atOneMoment(() => editsOf(store, stored.draftId, paragraphId, stored.version))
  const versions = withoutTyping(paragraphVersions(paragraphId, edits))
  const { start, end } = partOfHistory(versions.length, before)
  const part = versions.slice(start, end)
  // At index 0 there is no `part[-1]`, so the first version becomes a whole insertion, even in the
  // middle of the history. That lets a part be replayed without the older ones: with start 20,
  // entry 20 inserts the paragraph and entry 21 holds only what changed since.
  const entries = part.map(([entry, version], index) => ({ ...entry, ops: opsBetween(part[index - 1]?.[1], version) }))
  return { total: versions.length, older: start, entries }
}

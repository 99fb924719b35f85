import { accumulateHistoryChanges, type HistoryStep, recordedChanges } from '#domain/compare'
import type { Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import type { HistoryChanges, HistoryEntry, Id, Version } from '#protocol'
import type { Services } from '../context'
import type { ChangeRow } from '../store/rows'
import type { Store } from '../store/store'
import { changesBetween, changesNaming, readChange, writtenChanges } from '../sync/change-log'
import { documentAt } from '../sync/stored-version'

const historyEntry = ({ version, accountId, time, ops }: ChangeRow): HistoryEntry => ({
  id: String(version),
  accountId,
  time,
  ops: ops.flat(),
})

/** What one answer brings of a history, about: reading more in one go would hold up others. */
const mostLetters = 500_000

/** The changes after one version and up to another, the oldest first, and the version after which there are more. */
export function editHistory(
  store: Store,
  draftId: Id,
  after: Version,
  upTo: Version,
): { entries: HistoryEntry[]; next?: Version } {
  const entries: HistoryEntry[] = []
  let letters = 0
  for (const change of writtenChanges(store, draftId, after, upTo, 20)) {
    if (letters > mostLetters) return { entries, next: change.previous }
    letters += change.ops.length
    entries.push(historyEntry(readChange(change)))
  }
  return { entries }
}

/**
 * Who changed what after one version of a draft and up to another, or until now. Every snapshot has its part of it ready;
 * the log is read only for the rest.
 */
export function historyChanges(
  { store, drafts }: Pick<Services, 'store' | 'drafts'>,
  draftId: Id,
  after: Version,
  upTo: Version = drafts.version(draftId),
): HistoryChanges {
  const between = 'draftId = ? AND changeId > ? AND changeId <= ? ORDER BY changeId DESC'
  const snapshots = store.list('snapshots', between, draftId, after, upTo)
  const changesIn = (from: Version, to: Version) =>
    recordedChanges(
      changesBetween(store, draftId, from, to).map(({ accountId, ops }) => ({ accountId, ops: ops.flat() })),
    )
  const last = snapshots[0]?.changeId ?? after
  const steps = snapshots.map(({ id, changeId, createdAt, info }, index): HistoryStep => {
    const changes =
      store.find('snapshotChanges', id)?.data ?? changesIn(snapshots[index + 1]?.changeId ?? after, changeId)
    return { changeId, createdAt, ...info, changes }
  })
  const unfiled = last < upTo ? [{ changeId: upTo, createdAt: Date.now(), changes: changesIn(last, upTo) }] : []
  return accumulateHistoryChanges([...unfiled, ...steps])
}

const insertion = (paragraph: Paragraph): ParagraphOp => ['insert-paragraphs-after', { paragraphs: [paragraph] }]

/** What an operation did to one paragraph, as operations on it alone. A move leaves its text as it is. */
function partFor(id: Id, op: ParagraphOp): ParagraphOp[] | undefined {
  const [kind, params] = op
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      const paragraph = params.paragraphs.find((other) => other.id === id)
      if (!paragraph) return undefined
      return params.orderOnly ? [] : [[kind, { paragraphs: [paragraph] }]]
    }
    case 'change-content':
    case 'set-fields':
      return params.id === id ? [op] : undefined
    case 'split':
      if (params.secondParagraph.id === id) return [insertion(params.secondParagraph)]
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
export async function paragraphHistory(
  { store }: Pick<Services, 'store'>,
  draftId: Id,
  id: Id,
): Promise<HistoryEntry[]> {
  // Ids are plain letters, digits and signs, so they stand in the stored text as they are.
  const changes = await changesNaming(store, draftId, id)
  const entries = changes.flatMap((change) => {
    const parts = change.ops.flat().map((op) => partFor(id, op))
    if (parts.every((part) => part === undefined)) return []
    return [{ ...historyEntry(change), ops: parts.flatMap((part) => part ?? []) }]
  })
  const [first] = entries[0]?.ops ?? []
  if (first?.[0] === 'insert-paragraphs-after') return entries
  const start = store.first('snapshots', 'draftId = ? ORDER BY changeId LIMIT 1', draftId)
  const original = start && documentAt(store, draftId, start.changeId).paragraphs[id]
  if (!start || !original) return entries
  const { changeId, authorId = '', createdAt } = start
  return [{ id: String(changeId), accountId: authorId, time: createdAt, ops: [insertion(original)] }, ...entries]
}

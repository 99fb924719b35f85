import { accumulateHistoryChanges, type HistoryStep, recordedChanges } from '#domain/compare'
import type { HistoryChanges, HistoryEntry, Id, Version } from '#protocol'
import type { Services } from '../context'
import type { ChangeRow } from '../store/rows'
import type { Store } from '../store/store'
import { changesBetween, readChange, writtenChanges } from '../sync/change-log'

export const historyEntry = ({ version, accountId, time, ops }: ChangeRow): HistoryEntry => ({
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

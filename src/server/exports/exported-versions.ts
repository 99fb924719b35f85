import { newId } from '#domain/ids'
import type { Id, Version } from '#protocol'
import type { Context } from '../context'

/** So many versions are held against a file that comes back. */
const mostCompared = 20

/** Remembers which version of a draft left as a file that is edited elsewhere. */
export function noteExported({ store }: Context, draftId: Id, changeId: Version): void {
  if (store.count('exportedVersions', 'draftId = ? AND changeId = ?', draftId, changeId) > 0) return
  store.insert('exportedVersions', { id: newId(), draftId, changeId })
}

/**
 * The versions that such a file may have been made from, the newest first. Of a draft that left before anybody kept count
 * these are its snapshots, from all of its time.
 */
export function exportedVersions({ store }: Context, draftId: Id): Version[] {
  const left = store.column('exportedVersions', 'changeId', 'draftId = ? ORDER BY changeId DESC', draftId)
  if (left.length > 0) return left.slice(0, mostCompared)
  const filed = store.column('snapshots', 'changeId', 'draftId = ? ORDER BY changeId DESC', draftId)
  const step = Math.ceil(filed.length / mostCompared)
  return filed.filter((_version, index) => index % step === 0)
}

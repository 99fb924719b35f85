import { nextNamedSnapshot, revisionRunStart, type SnapshotFacts, snapshotsBetween } from '#domain/history'
import type { Id } from '#domain/ids'
import type { Topic } from '#page/core'

export interface ComparedVersions {
  newerId?: Id
  olderId?: Id
}

/** The last one that was filed before a revision was begun. */
function beforeRevision(snapshots: readonly SnapshotFacts[], id: Id): Id | undefined {
  const start = revisionRunStart(snapshots, id)
  const older = start ? snapshots.slice(snapshots.indexOf(start) + 1) : []
  return (older.find(({ revisionColor }) => revisionColor) ?? nextNamedSnapshot(snapshots, id) ?? older.at(-1))?.id
}

/** Which two versions a history view compares. `snapshots`: the draft's, newest first. */
export function comparedVersions(
  [kind, id, , otherId]: Topic,
  snapshots: readonly SnapshotFacts[],
): ComparedVersions | undefined {
  const place = snapshots.findIndex((own) => own.id === id)
  if (place < 0) return undefined
  if (kind === 'snapshots') return { newerId: id }
  if (kind === 'snapshots/compare-current') return { olderId: id }
  // White pages are the first that are handed out: nothing in them is a revision.
  if (kind === 'revisions')
    return {
      newerId: id,
      ...(snapshots[place]!.revisionColor !== 'white' && { olderId: beforeRevision(snapshots, id!) }),
    }
  const other = snapshots.findIndex((own) => own.id === otherId)
  if (other < 0) return undefined
  return place < other ? { newerId: id, olderId: otherId } : { newerId: otherId, olderId: id }
}

/** The snapshots whose changes are seen between two versions. */
export function spannedIds(
  snapshots: readonly SnapshotFacts[],
  { newerId = snapshots[0]?.id, olderId }: ComparedVersions,
) {
  return new Set(
    olderId === undefined || newerId === undefined
      ? []
      : snapshotsBetween(snapshots, newerId, olderId).map(({ id }) => id),
  )
}

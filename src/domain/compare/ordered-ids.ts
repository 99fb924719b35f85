import type { Id } from '#domain/ids'
import type { DocumentDiff } from './documents'

/** How one list of paragraphs became another. */
export interface OrderedIdsDiff {
  added: ReadonlySet<Id>
  removed: ReadonlySet<Id>
  moved: ReadonlySet<Id>
  /** Added ones that are new to the document, and removed ones that left it. */
  inserted: ReadonlySet<Id>
  deleted: ReadonlySet<Id>
  /** Those that came from another list, or went to one. */
  movedIn: ReadonlySet<Id>
  movedOut: ReadonlySet<Id>
}

/**
 * Of the paragraphs that have another place, those count as moved that follow another one than before, or one that
 * moved.
 */
export function diffOrderedIds(
  older: readonly Id[],
  newer: readonly Id[],
  diff: Pick<DocumentDiff, 'moved' | 'removed'>,
): OrderedIdsDiff {
  const [before, now] = [new Set(older), new Set(newer)]
  const added = newer.filter((id) => !before.has(id))
  const removed = older.filter((id) => !now.has(id))
  const isCandidate = (id: Id) => diff.moved.has(id) && !diff.removed.has(id)
  const isOther = (id: Id) => !isCandidate(id)

  const moved = new Set<Id>()
  const leaderBefore = new Map<Id, Id | undefined>()
  older.filter((id) => now.has(id)).forEach((id, index, kept) => void leaderBefore.set(id, kept[index - 1]))
  newer
    .filter((id) => before.has(id))
    .forEach((id, index, kept) => {
      const leader = kept[index - 1]
      if (isCandidate(id) && (leader !== leaderBefore.get(id) || (leader && moved.has(leader)))) moved.add(id)
    })
  return {
    added: new Set(added),
    removed: new Set(removed),
    moved,
    inserted: new Set(added.filter(isOther)),
    deleted: new Set(removed.filter(isOther)),
    movedIn: new Set(added.filter(isCandidate)),
    movedOut: new Set(removed.filter(isCandidate)),
  }
}

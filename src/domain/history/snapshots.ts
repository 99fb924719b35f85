import { revisionColors } from '#domain/document'
import type { Id } from '#domain/ids'
import { entryAfter, type RevisionEntry, type RevisionOrder, revisionEntries } from './revision-order'

/** What has to be known of a stored version to find it among the others. */
export interface SnapshotFacts {
  id: Id
  changeId: number
  description?: string
  revisionColor?: string
  info: { revisionEntryId?: Id; published?: true; reviewed?: true }
}

// Lists of snapshots are always those of one draft, newest first.

export const newestFirst = <S extends SnapshotFacts>(byId: Readonly<Record<Id, S>> = {}): S[] =>
  Object.values(byId).sort((a, b) => b.changeId - a.changeId)

/** Somebody meant to keep it. The others were taken by themselves. */
export const isNamedSnapshot = ({
  description,
  revisionColor,
  info,
}: Omit<SnapshotFacts, 'id' | 'changeId'>): boolean =>
  !!(description || revisionColor || info.revisionEntryId || info.published || info.reviewed)

const indexOf = (snapshots: readonly SnapshotFacts[], id: Id | undefined) => snapshots.findIndex((own) => own.id === id)

/** The named snapshot before the given one. */
export function nextNamedSnapshot<S extends SnapshotFacts>(snapshots: readonly S[], id: Id): S | undefined {
  const index = indexOf(snapshots, id)
  return index < 0 ? undefined : snapshots.slice(index + 1).find(isNamedSnapshot)
}

/** From the newer one down to the older one, without that; down to the first where no older one is given. */
export function snapshotsBetween<S extends SnapshotFacts>(snapshots: readonly S[], newerId: Id, olderId?: Id): S[] {
  const [newer, older] = [indexOf(snapshots, newerId), indexOf(snapshots, olderId)]
  return newer < 0 ? [] : snapshots.slice(newer, older < 0 ? undefined : Math.max(newer, older))
}

/** The oldest snapshot of those that belong to the given one's revision without another colour between them. */
export function revisionRunStart<S extends SnapshotFacts>(snapshots: readonly S[], id: Id): S | undefined {
  const start = snapshots[indexOf(snapshots, id)]
  if (!start) return undefined
  const older = snapshots.slice(indexOf(snapshots, id) + 1)
  const end = older.findIndex(({ revisionColor }) => revisionColor !== start.revisionColor)
  return (end < 0 ? older : older.slice(0, end)).at(-1) ?? start
}

/** The newest revision in the order; one that was filed before there was an order goes by its colour. */
function newestEntry(revisionOrder: RevisionOrder | undefined, snapshots: readonly SnapshotFacts[]): Id | undefined {
  const entries = revisionOrder ? revisionEntries(revisionOrder) : []
  const entryOf = ({ info, revisionColor }: SnapshotFacts) =>
    info.revisionEntryId ?? (revisionColor && entries.find(({ color }) => color === revisionColor)?.id)
  return snapshots.map(entryOf).find(Boolean)
}

/** The revision that follows the given one; without one, the newest that was filed. */
export const nextRevision = (
  revisionOrder: RevisionOrder | undefined,
  snapshots: readonly SnapshotFacts[],
  entryId = newestEntry(revisionOrder, snapshots),
): RevisionEntry | undefined => entryAfter(revisionOrder, entryId)

/** Behind the last colour they go on with blue: white pages are the script itself. */
export function colorBehind(color: string | undefined): string | undefined {
  const colors: readonly (string | undefined)[] = revisionColors
  return colors[colors.indexOf(color) + 1] ?? 'blue'
}

/** The colour of the next revision where no order names one. */
export function nextRevisionColor(snapshots: readonly SnapshotFacts[]): string | undefined {
  return colorBehind(snapshots.find(({ revisionColor }) => revisionColor)?.revisionColor)
}

/** What is being written; nothing before the first revision was filed, by whatever program. */
export function revisionInWork(
  revisionOrder: RevisionOrder | undefined,
  snapshots: readonly SnapshotFacts[],
): Pick<RevisionEntry, 'color' | 'label'> | { color?: string; label?: undefined } | undefined {
  const isBegun = snapshots.some(({ revisionColor }) => revisionColor)
  if (!isBegun && !revisionOrder?.entries[revisionOrder.start]?.locked) return undefined
  return nextRevision(revisionOrder, snapshots) ?? { color: nextRevisionColor(snapshots) }
}

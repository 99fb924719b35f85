import { revisionColors } from '#domain/document'
import type { Id } from '#domain/ids'
import { entryAfter, type RevisionOrder } from './revision-order'
import { colorBehind, nextRevision, nextRevisionColor, type SnapshotFacts } from './snapshots'

export const firstFreeRevisionColor = (
  snapshots: readonly SnapshotFacts[],
  ...excluded: readonly (string | undefined)[]
): string | undefined => {
  const taken = new Set([...excluded, ...snapshots.map(({ revisionColor }) => revisionColor)])
  return revisionColors.find((color) => !taken.has(color))
}

/** What is offered to somebody who names a version or files it as a revision. */
export interface RevisionProposal {
  isRevision: boolean
  color?: string
  label?: string
  description?: string
  revisionEntryId?: Id
  /** What is written from then on. */
  nextColor?: string
  nextLabel?: string
  /** Nothing was ever filed, and changes are marked already: the version since which they are is the white one. */
  isFirstBlue: boolean
  markChanges: boolean
}

export function revisionProposal({
  snapshots,
  snapshot,
  revisionOrder,
  tracksChanges,
}: {
  snapshots: readonly SnapshotFacts[]
  /** None: a new one. */
  snapshot?: SnapshotFacts
  revisionOrder?: RevisionOrder
  tracksChanges: boolean
}): RevisionProposal {
  const { description, revisionColor, info } = snapshot ?? { info: {} }
  const ownEntry = revisionOrder?.entries[info.revisionEntryId ?? '']
  const isFiled = !!(revisionColor || description)
  const proposed = isFiled ? undefined : nextRevision(revisionOrder, snapshots, info.revisionEntryId)
  const free = firstFreeRevisionColor(snapshots)
  const isFirstBlue = tracksChanges && free === 'white' && !proposed && !description
  const color = proposed?.color ?? (isFirstBlue ? 'blue' : (revisionColor ?? nextRevisionColor(snapshots)))
  const next = proposed && entryAfter(revisionOrder, proposed.id)
  const hasOrder = !!revisionOrder && Object.keys(revisionOrder.entries).length > 0
  return {
    isRevision: !!proposed || !!revisionColor || hasOrder,
    color,
    label: ownEntry?.label ?? proposed?.label,
    description: proposed?.label ?? description,
    revisionEntryId: proposed?.id ?? info.revisionEntryId,
    nextColor: next?.color ?? colorBehind(color),
    nextLabel: next?.label,
    isFirstBlue,
    markChanges: tracksChanges || hasOrder,
  }
}

/*
 * Shows the faces of the accounts assigned to a script, with their names as label and tooltip, and
 * draws nothing when nobody is assigned.
 */
import { view } from '#page/core'
import { UiAvatarStack } from '#page/kit'
import type { Script } from '#protocol'

/**
 * Limits the faces, not the names: with five people the label still lists five.
 */
const mostFaces = 3

/** Who works on a script just now. */
export const Assigned = view<{ script: Script }>('desk/assigned', ({ script }, { subscribe }) => {
  const { assignedIds = [] } = script.workflow ?? {}
  if (assignedIds.length === 0) return null
  const names = assignedIds.map((id) => subscribe('account-by-id', id)?.name ?? '')
  return (
    <span role="img" className="assigned" aria-label={names.join(', ')} title={names.join(', ')}>
      <UiAvatarStack accountIds={assignedIds} max={mostFaces} />
    </span>
  )
})

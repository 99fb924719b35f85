import { view } from '#page/core'
import { ColorSwatch } from '#page/kit'
import type { Script } from '#protocol'
import { statusesOf } from './statuses'

/** How far a script is. */
export const StatusBadge = view<{ script: Script }>('editor.components.desk/status-badge', ({ script }, context) => {
  const key = script.workflow?.status
  if (key === undefined) return null
  const status = statusesOf(context, script.projectId).find((each) => each.key === key)
  if (!status) return null
  return (
    <span className="status tw:truncate">
      <ColorSwatch color={status.color} className="tw:mr-2" />
      {status.label}
    </span>
  )
})

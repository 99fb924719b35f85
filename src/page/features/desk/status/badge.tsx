/*
 * Draws a script's status as a colour swatch and a label. The script holds just the key of its
 * status, which is looked up in the lists of its project.
 */
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { ColorSwatch } from '#page/kit'
import type { Script } from '#protocol'
import { statusesOf } from './statuses'

/** A status by its colour and its name. */
export const StatusMark = view<{ status: string | undefined; projectId: Id | undefined }>(
  'desk/status-mark',
  ({ status: key, projectId }, context) => {
    // A key that the project's list does not have, such as one of a deleted status, draws nothing.
    const status = key === undefined ? undefined : statusesOf(context, projectId).find((each) => each.key === key)
    if (!status) return null
    return (
      <span className="status tw:truncate">
        <ColorSwatch color={status.color} className="tw:mr-2" />
        {status.label}
      </span>
    )
  },
)

/** How far a script is. */
export const StatusBadge = ({ script }: { script: Script }) => (
  <StatusMark status={script.workflow?.status} projectId={script.projectId} />
)

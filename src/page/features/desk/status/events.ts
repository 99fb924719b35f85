import { defineEvents } from '#page/core'
import { changeScript, scriptOf } from '../script-actions/change-script'
import './types'

export const events = defineEvents({
  /** Without a status the script has none; who is assigned and until when stays as it is. */
  'set-script-status': ({ db, translate }, { scriptId, status }) => {
    const { assignedIds = [], dueDate } = scriptOf(db, scriptId)?.workflow ?? {}
    return changeScript(
      db,
      scriptId,
      { workflow: { status, assignedIds, dueDate } },
      ['update-document-status', { scriptId, status, assignedIds, dueDate }],
      translate('status.not-saved', 'The status could not be changed. Please try again.'),
    )
  },
})

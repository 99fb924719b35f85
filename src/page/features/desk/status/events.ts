/*
 * Handles the changes of a script's status and the loading of its history. `open-change-status`
 * fills the form that the dialog edits, and `update-document-status` sends what the form then
 * holds, while `set-script-status` changes the status directly without a dialog. Both ways send
 * along `before`, the workflow as it was when the change began.
 */
import { defineEvents, event, formState } from '#page/core'
import { remoteQuery } from '#protocol'
import { changeScript, scriptOf } from '../script-actions/change-script'

/**
 * The dialog reads loading and error under this key, too.
 */
export const requestKey = 'update-document-status'

export const events = defineEvents({
  'open-change-status': ({ db }, { scriptId }) => {
    // A script without a workflow starts from one with nobody assigned, so `before` is an object
    // in either case.
    const before = scriptOf(db, scriptId)?.workflow ?? { assignedIds: [] }
    const { status, dueDate, assignedIds } = before
    return {
      dispatch: [
        event('clear-request-state', { requestKey }),
        event('fill-form', { form: 'change-status', values: { assignedIds, dueDate, status, message: '', before } }),
        event('open-modal', { modalKey: 'change-status', info: { scriptId } }),
      ],
    }
  },
  'update-document-status': ({ db }, { scriptId }) => {
    // A message of nothing but spaces is trimmed to an empty string and goes out as undefined.
    const { assignedIds, dueDate, status, message, before } = formState(db, 'change-status')
    return {
      backendRequests: [
        {
          request: [
            'update-document-status',
            {
              scriptId,
              assignedIds: [...(assignedIds ?? [])],
              dueDate,
              status,
              message: message?.trim() || undefined,
              before,
            },
          ],
          requestKey,
          onSuccess: event('close-modal'),
          // The dialog is still open and says why.
          onFailure: event('noop'),
        },
      ],
    }
  },
  'fetch-status-panel': ({ read }) => {
    // The history needs a script and the log needs a draft; whichever id is missing, its fetch is
    // left out.
    const [scriptId, draftId] = [read('current-script-id'), read('current-draft-id')]
    const showsLog = read('ui-value', 'status-panel') === 'audit-log'
    return {
      remoteFetches: [
        ...(scriptId === undefined ? [] : [{ ...remoteQuery('status-history', scriptId), force: true }]),
        ...(showsLog && draftId !== undefined ? [{ ...remoteQuery('audit-log', draftId), force: true }] : []),
      ],
    }
  },
  /** Without a status the script has none; who is assigned and until when stays as it is. */
  'set-script-status': ({ db, translate }, { scriptId, status }) => {
    const before = scriptOf(db, scriptId)?.workflow ?? { assignedIds: [] }
    // Carried over into the new workflow, which would otherwise lose the people and the due date.
    const { assignedIds, dueDate } = before
    return changeScript(
      db,
      scriptId,
      { workflow: { status, assignedIds, dueDate } },
      ['update-document-status', { scriptId, status, assignedIds, dueDate, before }],
      translate('status.not-saved', 'The status could not be changed. Please try again.'),
    )
  },
})

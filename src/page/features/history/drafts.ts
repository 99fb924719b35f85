/*
 * Handles renaming, archiving and publishing a draft. The handlers return descriptions of work: a
 * change to draftInfo that shows at once, a request to the server, and a refetch should the
 * request fail. Renaming takes two events, as the prompt opened by the first dispatches the
 * second. If the draft's record is not loaded the local change is skipped, but the request still
 * goes out.
 */
import type { Id } from '#domain/ids'
import { type AppDb, type AppEvent, answeredName, defineEvents, event, set, type UiValues, undoToast } from '#page/core'
import { remoteQuery } from '#protocol'

declare module '#page/core' {
  // Merged into the core interface so that the satisfies check on valueKey accepts this key.
  interface UiValues {
    'draft-name': string
  }
}

const longestInQuestion = 20

/** Shows at once; what the server refuses comes back with its record. */
const changeInfo = (db: AppDb, draftId: Id, changes: object) =>
  db.draftInfo?.[draftId] ? [set(['draftInfo', draftId], { ...db.draftInfo[draftId], ...changes })] : []

/**
 * By the time a request fails, draftInfo already carries the refused change, so the record has to
 * be fetched anew.
 */
const readAgain = (draftId: Id): AppEvent =>
  event('remote-query-fetch', { ...remoteQuery('draft-info', draftId), force: true })

/**
 * Undo sends set-draft-archived with false, which raises no further toast.
 */
export const events = defineEvents({
  'rename-draft': ({ db, translate }, { draftId }) => {
    const { name = '' } = db.draftInfo?.[draftId] ?? {}
    // A name of 25 characters becomes its first 20 plus an ellipsis; one of exactly 20 stays
    // whole. The input still gets the full name.
    const short = name.length > longestInQuestion ? `${name.slice(0, longestInQuestion)}…` : name
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('drafts.rename-question', 'Rename "%1"', [short]),
          input: {
            valueKey: 'draft-name' satisfies keyof UiValues,
            default: name,
            label: translate('drafts.name', 'Name'),
          },
          okLabel: translate('drafts.rename', 'Rename'),
          okEvent: event('save-draft-name', { draftId }),
        }),
      ],
    }
  },
  'save-draft-name': ({ db }, { draftId }) => {
    const name = answeredName(db, 'draft-name', db.draftInfo?.[draftId]?.name)
    // Without a name the event ends here, with no update and no request.
    return name
      ? {
          dbUpdates: changeInfo(db, draftId, { name }),
          backendRequests: [{ request: ['rename-draft', { draftId, name }], onFailure: readAgain(draftId) }],
        }
      : undefined
  },
  'set-draft-archived': ({ db, translate }, { draftId, archived }) => ({
    dbUpdates: changeInfo(db, draftId, { archived: archived || undefined }),
    backendRequests: [{ request: ['set-draft-archived', { draftId, archived }], onFailure: readAgain(draftId) }],
    dispatch: archived
      ? [
          undoToast(
            translate,
            translate('desk.archived-one', '%1 archived', [db.draftInfo?.[draftId]?.name ?? '']),
            event('set-draft-archived', { draftId, archived: false }),
          ),
        ]
      : [],
  }),
  'publish-draft': ({ db }, { draftId }) => ({
    dbUpdates: changeInfo(db, draftId, { shared: true }),
    backendRequests: [{ request: ['publish-branch', { draftId }], onFailure: readAgain(draftId) }],
  }),
})

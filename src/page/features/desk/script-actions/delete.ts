/*
 * Carries a deletion from the question to the clean-up. Asking stores the id in
 * deskUi.pendingDelete, and the later steps hang on that id: 'delete-script' sends the request for
 * it, and cancelling clears it, which closes the dialog. Success takes the script off the desk,
 * closes the dialog, clears this device's records of it and shows a toast. Failure leaves
 * pendingDelete alone.
 */
import { remove } from '#domain/operations'
import { anyPlace, defineEvents, event, set } from '#page/core'
import type { RequestKey } from '#page/sync'
import { scriptOf } from './change-script'

/**
 * The request, the clearing before a new try and the dialog's display share this key. Each script
 * has its own, so an error for one doesn't show up for another.
 */
export const deleteRequestKey = (scriptId: string): RequestKey => `delete-script ${scriptId}`

/** What nobody sees in a title, nobody can type: how many blanks stand there, and which kind of apostrophe. */
const readable = (text: string) => text.replace(/\s+/g, ' ').replace(/[’‘ʼ]/g, "'")

/**
 * Both sides go through readable: two blanks typed between words still match one. Case counts, and
 * a blank in front is shortened but not dropped, so it fails.
 */
export const confirms = (typed: string, phrase: string): boolean => readable(typed) === readable(phrase)

/**
 * Asking also clears the form and the old request state, so that neither a phrase nor an error
 * from an earlier try is there when the dialog opens.
 */
export const events = defineEvents({
  'ask-delete-script': (_context, { scriptId }) => ({
    dbUpdates: [set(['deskUi', 'pendingDelete'], scriptId)],
    dispatch: [
      event('clear-form', { form: 'delete-script' }),
      event('clear-request-state', { requestKey: deleteRequestKey(scriptId) }),
    ],
  }),
  'cancel-delete-script': () => ({ dbUpdates: [set(['deskUi', 'pendingDelete'], undefined)] }),
  'delete-script': ({ db }) => {
    const scriptId = db.deskUi?.pendingDelete
    return scriptId === undefined
      ? undefined
      : {
          backendRequests: [
            {
              request: ['delete-script', { scriptId }],
              requestKey: deleteRequestKey(scriptId),
              // The answer takes the script out of the state.
              onSuccess: event('script-deleted', { scriptId, draftIds: scriptOf(db, scriptId)?.draftIds }),
              // The dialog is still open and says why.
              onFailure: event('noop'),
            },
          ],
        }
  },
  'script-deleted': ({ translate }, { scriptId, draftIds }) => ({
    dbUpdates: [remove(['deskData', 'scriptIds'], [scriptId]), set(['deskScriptEntries', scriptId], undefined)],
    dispatch: [
      event('cancel-delete-script'),
      event('reset-offline-cache', { scriptId, draftIds, quiet: true }),
      event('add-toast', {
        kind: 'info',
        text: translate('desk.deleted', 'Script was scheduled to be deleted'),
        duration: 5000,
      }),
    ],
  }),
  /** This device forgets the script; the server's copy stays what it is. */
  'reset-offline-cache': ({ db, translate }, { scriptId, draftIds, quiet }) => {
    // Ids handed in come first. 'script-deleted' passes those gathered before the request, since
    // its own updates clear the script's desk entry. If none are found, only the script's own path
    // is cleared.
    const drafts = draftIds ?? scriptOf(db, scriptId)?.draftIds ?? []
    // Five paths for each draft and one for the script: two drafts make eleven.
    const paths = [
      ...drafts.flatMap((draftId) => [
        ['drafts', draftId],
        ['draftInfo', draftId],
        ['offlineDrafts', draftId],
        ['writtenDrafts', draftId],
        ['finalDraftExports', draftId],
      ]),
      ['scripts', scriptId],
    ]
    // The same paths are emptied in the state and in the local cache.
    return {
      dbUpdates: paths.map((path) => set(anyPlace(path), undefined)),
      localDb: [
        { query: ['db/set-cache', { entries: paths.map((path) => [path, undefined]) }] },
        ...drafts.map((draftId) => ({
          query: ['db/reset-wip', { topic: ['drafts', draftId] as const, keepUnsent: true }] as const,
        })),
      ],
      dispatch: quiet
        ? []
        : [
            event('add-toast', {
              kind: 'info',
              text: translate('desk.cache-reset', 'Successfully reset offline cache'),
              duration: 5000,
            }),
          ],
    }
  },
})

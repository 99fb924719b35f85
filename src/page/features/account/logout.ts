import { type AppDb, type AppEvent, defineEvents, type EffectsMap } from '#page/core'
import type { RecoveryRequest } from '#protocol'
import { setSession } from './session-state'
import type { UnsentWork } from './types'

/** Work counts as unsent until the server has confirmed it; it lies in the local database, whichever window made it. */
const findUnsentWork = ({ topic, ui }: AppDb, then: AppEvent): EffectsMap => ({
  dispatchBefore: ui.localWork ? [['write-wip', { topic, reason: 'logout' }]] : undefined,
  localDb: [{ query: ['db/read-all-wips', {}], onSuccess: then, onFailure: ['sign-out', { keepWork: true }] }],
})

const recoveryRequest = (accountId: string, work: readonly UnsentWork[]): RecoveryRequest => ({
  accountId,
  reason: 'logout',
  wips: work.map(({ topic, syncSession, draft, writes }) => ({ topic: [...topic], syncSession, draft, writes })),
})

export const events = defineEvents({
  // Nobody is signed in, but an earlier session may have left something behind.
  logout: ({ db }, params) =>
    db.currentAccount ? findUnsentWork(db, ['unsent-work-found', params]) : { clientStorage: 'clear' },
  'unsent-work-found': ({ db, translate }, { value: work = [], ask, force }) => {
    const accountId = db.currentAccount?.id
    if (work.length > 0 && accountId !== undefined)
      return {
        dbUpdates: setSession({ loggingOut: true }),
        dispatch: [
          ['show-progress-toast', { progressId: 'logout', text: translate('logout.saving', 'Saving your work...') }],
        ],
        webRequest: {
          method: 'POST',
          path: '/wips',
          params: recoveryRequest(accountId, work),
          onSuccess: ['sign-out', {}],
          onFailure: ['unsent-work-not-saved', { force }],
        },
      }
    return ask
      ? {
          dispatch: [['open-prompt', { message: translate('logout.ask', 'Are you sure?'), okEvent: ['sign-out', {}] }]],
        }
      : { dispatch: [['sign-out', {}]] }
  },
  'unsent-work-not-saved': ({ translate }, { force }) => ({
    dbUpdates: setSession({ loggingOut: false }),
    dispatch: [
      ['dismiss-toast', { id: 'logout' }],
      force
        ? ['sign-out', { keepWork: true }]
        : [
            'open-prompt',
            {
              severity: 'warn',
              message: translate('logout.force', 'Force logout'),
              info: translate(
                'logout.force-text',
                'You have unsynced changes. Please sync them and try again. Forcing the logout may lose unsynced data.',
              ),
              okLabel: translate('logout.discard', 'Force logout – discard my data'),
              okEvent: ['sign-out', {}],
            },
          ],
    ],
  }),

  'sign-out': (_context, { keepWork }) => ({
    dbUpdates: setSession({ loggingOut: true }),
    webRequest: {
      method: 'POST',
      path: '/logout',
      onSuccess: ['signed-out', { keepWork }],
      onFailure: ['sign-out-failed', { keepWork }],
    },
  }),
  'sign-out-failed': ({ translate }, { keepWork, error }) =>
    // Without the server the session would go on, whatever the page says.
    error?.code === 'offline' || error?.code === 'timeout'
      ? {
          dbUpdates: setSession({ loggingOut: false }),
          dispatch: [
            ['dismiss-toast', { id: 'logout' }],
            [
              'add-toast',
              {
                kind: 'error',
                text: translate('logout.offline', 'You are offline and still signed in. Connect, then sign out again.'),
              },
            ],
          ],
        }
      : { dispatch: [['signed-out', { keepWork }]] },
  'signed-out': (_context, { keepWork }) => ({
    clientStorage: 'clear',
    channel: 'disconnect',
    localDb: [
      { query: ['db/clear', { keepWip: keepWork }], onSuccess: ['leave-account'], onFailure: ['leave-account'] },
    ],
  }),
  /** A fresh page holds nothing of the account any more. */
  'leave-account': () => ({ openWindow: { url: '/login', target: '_self' } }),
})

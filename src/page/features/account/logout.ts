import { type AppDb, type AppEvent, defineEvents, type EffectsMap, type EventContext, event } from '#page/core'
import { hasKeptChanges, isOwnWork, sameTopic, syncClean } from '#page/sync'
import type { RecoveryRequest } from '#protocol'
import { forget } from './forgetting'
import { setSession } from './session-state'
import type { LogoutParams, UnsentWork } from './types'

/** How long the page tries to sync what is left before it asks what to do. */
const patience = 20_000
const nextLook = 500
const longestAnswer = 5_000
const progressId = 'logout'

const isUnsent = (db: AppDb) => db.ui.localWork?.unconfirmed === true || !syncClean(db)

/** Work is unsent until the server has confirmed it; it lies in the local database, whichever window made it. */
const findUnsentWork = (db: AppDb, then: AppEvent): EffectsMap => ({
  dispatchBefore: isUnsent(db) ? [event('write-wip', { topic: db.topic, reason: 'logout' })] : undefined,
  localDb: [{ query: ['db/read-all-wips', {}], onSuccess: then, onFailure: event('sign-out', { keepWork: true }) }],
})

/** An open draft sends what is left of it by itself, so each is opened until nothing is left. */
function syncWork(
  { db, now, translate }: EventContext,
  [work]: readonly UnsentWork[],
  params: LogoutParams,
): EffectsMap {
  const until = params.until ?? now + patience
  return {
    dispatch: [
      event('show-progress-toast', { progressId, text: translate('logout.syncing', 'Syncing your work...') }),
      ...(work && !sameTopic(work.topic, db.topic) ? [event('switch-topic', { topic: work.topic })] : []),
      { event: event('logout', { ...params, until }), delayMs: nextLook },
    ],
  }
}

const askToForce = ({ translate }: EventContext): AppEvent =>
  event('open-prompt', {
    severity: 'error',
    message: translate('logout.force', 'Force logout'),
    info: translate(
      'logout.force-text',
      'You have unsynced changes. Please sync them and try again. Forcing the logout may lose unsynced data.',
    ),
    okLabel: translate('logout.discard', 'Force logout – discard my data'),
    okEvent: event('logout', { force: true, discard: true }),
  })

const recoveryRequest = (accountId: string, work: readonly UnsentWork[]): RecoveryRequest => ({
  accountId,
  reason: 'logout',
  wips: work.map(({ topic, syncSession, draft, writes }) => ({ topic: [...topic], syncSession, draft, writes })),
})

/** With an account of their own guests go on where they were. */
function placeOfGuest({ currentAccount, env, memberships = {} }: AppDb): string | undefined {
  const tokens = Object.values(memberships).flatMap((share) =>
    share && share.accountId === currentAccount?.id && 'draftId' in share
      ? (env.guestTokens?.[share.draftId] ?? [])
      : [],
  )
  return tokens[0] && `/collaborate/${tokens[0]}`
}

export const events = defineEvents({
  // Nobody is signed in, but an earlier session may have left something behind.
  logout: ({ db }, params) => (db.currentAccount ? findUnsentWork(db, event('unsent-work-found', params)) : forget(db)),
  'unsent-work-found': (context, { value: found = [], ...params }) => {
    const { db, now, translate } = context
    const work = found.filter((one) => isOwnWork(db, one))
    // Another account left something here, too: that waits for its owner.
    const keepWork = work.length < found.length
    const { ask, force, discard, leaveWork, until = Number.POSITIVE_INFINITY } = params
    // Who can't send it now finds it here again after signing in.
    if (leaveWork) return { dispatch: [event('sign-out', { keepWork: true })] }
    if (work.length === 0)
      return ask && params.until === undefined
        ? {
            dispatch: [
              event('open-prompt', {
                message: translate('logout.ask', 'Sign out in this browser?'),
                okLabel: translate('account.sign-out', 'Sign out'),
                okEvent: event('sign-out', { keepWork }),
              }),
            ],
          }
        : { dispatch: [event('sign-out', { keepWork })] }
    if (!force && db.env.connected && now < until) return syncWork(context, work, params)
    if (!force) return { dispatch: [event('dismiss-toast', { id: progressId }), askToForce(context)] }
    return {
      dbUpdates: setSession({ loggingOut: true }),
      webRequest: {
        method: 'POST',
        path: '/wips',
        params: recoveryRequest(db.currentAccount?.id ?? '', work),
        onSuccess: event('sign-out', { keepWork }),
        onFailure: event('sign-out', { keepWork: keepWork || !discard }),
      },
    }
  },

  'sign-out': ({ db }, { keepWork, tries = longestAnswer / nextLook }) => {
    // A name or a setting that was typed just now is on its way.
    if (tries > 0 && db.env.connected && hasKeptChanges(db))
      return { dispatch: [{ event: event('sign-out', { keepWork, tries: tries - 1 }), delayMs: nextLook }] }
    return {
      dbUpdates: setSession({ loggingOut: true }),
      webRequest: {
        method: 'POST',
        path: '/logout',
        onSuccess: event('signed-out', { keepWork }),
        onFailure: event('sign-out-failed', { keepWork }),
      },
    }
  },
  'sign-out-failed': ({ translate }, { keepWork, error }) => {
    // Without the server the session would go on, whatever the page says.
    const unreachable = error?.code === 'offline' || error?.code === 'timeout'
    if (!unreachable) return { dispatch: [event('signed-out', { keepWork })] }
    const text = translate('logout.offline', 'You are offline and still signed in. Connect, then sign out again.')
    return {
      dbUpdates: setSession({ loggingOut: false }),
      dispatch: [
        event('dismiss-toast', { id: progressId }),
        event('add-toast', { kind: 'error', text, untilOnline: true }),
      ],
    }
  },
  'signed-out': ({ db }, { keepWork }) => ({
    ...forget(db),
    channel: 'disconnect',
    localDb: [
      {
        query: ['db/clear', { keepWip: keepWork }],
        onSuccess: event('leave-account'),
        onFailure: event('leave-account'),
      },
    ],
  }),
  /** A fresh page holds nothing of the account any more. */
  'leave-account': ({ db }) => ({
    storage: db.currentAccount?.guest ? { current: { 'continue-at': placeOfGuest(db) } } : undefined,
    openWindow: { url: db.currentAccount?.guest ? '/signup' : '/login', target: '_self' },
  }),
})

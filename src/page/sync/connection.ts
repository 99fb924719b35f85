import {
  type AppEvent,
  defineEvents,
  dissoc,
  endOfflinePrompt,
  event,
  mergeEffects,
  type NoParams,
  set,
} from '#page/core'
import type { ErrorBody } from '#protocol'
import { missedQuestions } from './remote-queries'
import { syncClean } from './session'
import type { Refused } from './types'

declare module '#page/core' {
  interface Events {
    'connect-later': NoParams
    /** The server answered the greeting with a refusal. */
    'connection-refused': { error: ErrorBody }
    /** No socket opens: asks whether the server answers otherwise. */
    'look-for-sockets': NoParams
    'sockets-refused': Refused
  }
}

const pause = 3_000
/** What the server says to a request for a socket that came as any other. */
const needsUpgrade = 426
const connect: AppEvent = event('connect-channel')
/** Renews the CSRF token, and connects with it. */
const checkSession: AppEvent = event('check-session', { onSuccess: connect, onFailure: event('connect-later') })

export const events = defineEvents({
  /** Also renews a connection that stands: with a new session, or when the old one may be dead. */
  'connect-channel': ({ db }) => {
    if (!db.currentAccount || db.sessionState.reauthPending) return undefined
    return db.csrfToken ? { channel: 'connect' } : { dispatchAfter: [checkSession] }
  },
  'connect-later': () => ({ dispatch: [{ event: connect, delayMs: pause }] }),
  'disconnect-channel': () => ({ channel: 'disconnect' }),
  'connection-refused': (_context, { error }) => {
    if (error.sessionExpired) return { dispatch: [event('report-state-for-reauth')] }
    return error.code === 'stale-csrf' ? { dispatch: [{ event: checkSession, delayMs: pause }] } : undefined
  },
  'look-for-sockets': () => ({ webRequest: { path: '/socket', onFailure: event('sockets-refused', {}) } }),
  'sockets-refused': ({ db, translate }, { response }) => {
    if (response?.status !== needsUpgrade || db.env.connected) return undefined
    const text = translate(
      'sync.no-sockets',
      'The server answers, but a proxy in between lets nothing through that you write. Tell whoever runs this server.',
    )
    return { dispatch: [event('add-toast', { kind: 'error', text, untilOnline: true })] }
  },
  'channel-connected': (context, { accountId, connectionId, wentBack }) => {
    const { currentAccount, syncSession, topic } = context.db
    // All windows of a browser share its session.
    if (accountId !== currentAccount?.id)
      return {
        dispatchAfter: [
          event('session-replaced', { accountId, wentBack }),
          // The server has every word, and whoever uses this browser next has no business with them.
          ...(syncSession && syncClean(context.db) && !wentBack
            ? [event('end-local-work', { topic, recordGone: true })]
            : []),
        ],
      }
    const offlineNotices = Object.values(context.db.ui.toasts ?? {}).filter(({ untilOnline }) => untilOnline)
    return mergeEffects(
      { dbUpdates: offlineNotices.map(({ id }) => dissoc(['ui', 'toasts'], id)) },
      {
        dbUpdates: [
          set(['env', 'connected'], true),
          set(['env', 'connectionId'], connectionId),
          set(['readTimes'], undefined),
        ],
        dispatch: [...endOfflinePrompt(context.db), ...missedQuestions(context.db)],
      },
      context.registry('topicOnline')[topic[0]]?.(context) ?? { dispatchAfter: [event('rejoin-topic')] },
    )
  },
  'channel-disconnected': (context) =>
    mergeEffects(
      {
        dbUpdates: [
          set(['env', 'connected'], false),
          set(['ui', 'joined'], false),
          set(['ui', 'participants'], undefined),
          set(['ui', 'remoteSelections'], undefined),
          set(['ui', 'comingSelections'], undefined),
        ],
      },
      context.registry('topicOffline')[context.db.topic[0]]?.(context),
    ),
})

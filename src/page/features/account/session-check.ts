/*
 * Finds out through `/hello` whether the session still holds, and fetches a CSRF token.
 * `check-session` starts a probe and collects refused requests in `retryQueue`; if the probe
 * succeeds they are sent again, if it fails their `onFailure` events are dispatched. An answer
 * that names another account gives them up too and leads to `session-replaced`, which may
 * disconnect the page and ask for a new sign-in. Queue, counter and the list of repeated requests
 * live in the session state, shared by these handlers.
 */
import { equal } from '#domain/equal'
import { defineEvents, documentTopicKinds, type EffectsMap, event, type SessionState, set, topicPath } from '#page/core'
import { enterTopic as visitorScreens } from './screens'
import { setSession } from './session-state'
import type { RefusedRequest } from './types'

/** For so long after GET "/hello" its answer still counts. */
const freshFor = 5_000
const mostProbes = 256

/** Ends refused requests by the events that their callers wait for. */
const giveUp = (refused: readonly RefusedRequest[]): EffectsMap => ({
  dispatch: refused.map(({ onFailure }) => onFailure).filter((event) => event !== undefined),
})

/** The page has a good CSRF token now, so what was refused for an old one is sent once more. */
function repeat(refused: readonly RefusedRequest[], alreadyResent: SessionState['resent'] = []): EffectsMap {
  // An entry may have no request, as when a visitor screen sends `{}` just to get a token; then
  // there is nothing to repeat, and only an `onSuccess`, if given, is dispatched.
  const requests = refused.map(({ request }) => request).filter((request) => request !== undefined)
  return {
    dispatch: [
      ...requests.map((request) => event('repeat-request', request)),
      ...refused.map(({ onSuccess }) => onSuccess).filter((event) => event !== undefined),
    ],
    dbUpdates: setSession({ resent: [...alreadyResent, ...requests] }),
  }
}

export const events = defineEvents({
  'check-session': ({ db, now }, refused) => {
    const { probeInFlight, probeCount = 0, lastProbeAt, retryQueue = [], resent = [] } = db.sessionState
    // The probe is never refused by rights; if it was, another one won't fare better.
    if (refused.request?.path === '/hello') return { dispatchAfter: [event('session-probe-failed', {})] }
    // One probe answers for all: whatever is refused while it runs joins the queue.
    if (probeInFlight) return { dbUpdates: setSession({ retryQueue: [...retryQueue, refused] }) }
    // With `lastProbeAt` at 10,000, a refusal at 12,000 is repeated without a new probe, while one
    // at 15,000 starts a probe again. A request equal to one already repeated is given up instead,
    // or it could be refused and repeated in a circle.
    if (lastProbeAt !== undefined && now - lastProbeAt < freshFor)
      return resent.some((request) => equal(request, refused.request)) ? giveUp([refused]) : repeat([refused], resent)
    // Stops a page whose requests keep being refused from probing without end; the caller still
    // gets its `onFailure`.
    if (probeCount > mostProbes)
      return { ...giveUp([refused]), dispatchAfter: [event('session-check-gave-up', { count: probeCount })] }
    // The queue can start anew with this request, because the end of a probe, good or bad, empties
    // it.
    return {
      webRequest: {
        path: '/hello',
        onSuccess: event('session-probe-succeeded', {}),
        onFailure: event('session-probe-failed', {}),
      },
      dbUpdates: setSession({ probeInFlight: true, probeCount: probeCount + 1, retryQueue: [refused] }),
    }
  },
  'repeat-request': (_context, request) => ({ webRequest: request }),
  'session-probe-succeeded': ({ db, now }, { response }) => {
    const refused = db.sessionState.retryQueue ?? []
    // An answer without an account id isn't compared with the current account, and the queued
    // requests are repeated.
    const { accountId } = response ?? {}
    // What one account asked for must not be done in the name of another.
    if (accountId !== undefined && db.currentAccount && accountId !== db.currentAccount.id)
      return {
        ...giveUp(refused),
        dbUpdates: setSession({ probeInFlight: false, retryQueue: [] }),
        dispatchAfter: [event('session-replaced', { accountId })],
      }
    // The earlier list isn't passed on, so `resent` starts over with the requests of this probe. A
    // request repeated after an older probe thereby gets another chance.
    const { dispatch, dbUpdates = [] } = repeat(refused)
    return {
      dispatch,
      dbUpdates: [
        ...(response ? [set(['csrfToken'], response.csrfToken)] : []),
        ...setSession({ probeInFlight: false, lastProbeAt: now, retryQueue: [] }),
        ...dbUpdates,
      ],
    }
  },
  'session-probe-failed': ({ db }) => ({
    ...giveUp(db.sessionState.retryQueue ?? []),
    dbUpdates: setSession({ probeInFlight: false, retryQueue: [] }),
  }),
  'session-replaced': ({ db, translate }, { accountId, wentBack }) => {
    // Somebody who is already being asked or is logging out isn't asked again, and without an
    // account there is no session to replace.
    const { reauthPending, loggingOut } = db.sessionState
    if (reauthPending || loggingOut || !db.currentAccount) return undefined
    // Whoever stands there is about to sign in.
    if (db.topic[0] in visitorScreens) return { channel: 'disconnect' }
    // A browser that was ended right after the sign-in has forgotten it.
    const wasSignedIn = db.env.connected !== undefined
    // `wentBack` outweighs the rest, then comes a given `accountId`; only without both does it
    // matter whether the page ever had a connection.
    const message = wentBack
      ? translate('session.went-back', 'The server went back to an earlier copy of its data')
      : accountId === undefined
        ? wasSignedIn
          ? translate('session.signed-out', 'You have signed out in another window')
          : translate('session.forgotten', 'Please sign in again')
        : translate('session.other-account', 'Another account has signed in in another window')
    // The events that follow don't set `reauthPending` back: the way on is `sign-in-again`, which
    // leaves this page.
    return {
      dbUpdates: setSession({ reauthPending: true }),
      channel: 'disconnect',
      dispatch: [event('ask-to-sign-in', { message, wentBack })],
    }
  },
  'ask-to-sign-in': ({ translate }, { message, wentBack }) => {
    const info = wentBack
      ? translate(
          'session.sign-up-again',
          'Sign in again to go on; if it doesn’t know you any more, sign up with the same email address. What you wrote here is kept until then.',
        )
      : translate('session.sign-in-again', 'Sign in again to go on. What you wrote here is kept until then.')
    const okLabel = translate('session.sign-in', 'Sign in')
    // There is no cancel button, and closing the modal dispatches this same event with the same
    // message, so the prompt returns until signing in is chosen.
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message,
          info,
          okLabel,
          okEvent: event('sign-in-again'),
          noCancel: true,
        }),
        event('open-modal', { modalKey: 'prompt', onClose: event('ask-to-sign-in', { message, wentBack }) }),
      ],
    }
  },
  'sign-in-again': ({ db }) => ({
    storage: {
      current: { 'continue-at': documentTopicKinds.has(db.topic[0]) ? topicPath(db.topic) : window.location.pathname },
    },
    dispatch: [event('leave-account')],
  }),
  'session-check-gave-up': (_context, { count }) => ({
    reportError: { kind: 'session-check-gave-up', data: { count }, level: 'warning' },
  }),
})

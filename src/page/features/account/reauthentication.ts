/*
 * Lets people prove again who they are, because the session has ended or to unlock settings, while
 * the page stays open. The proof is a password, with a code where one is needed, or a token from a
 * provider's window; both go through `renew` and end in `reauth-succeeded` or `reauth-failed`. The
 * form under `ui.forms.reauthenticate` carries the state between events: `submitting` and
 * `waiting` hold off a second password attempt, `unlock` and `next` decide what follows success.
 */
import { defineEvents, type EffectsMap, type EventContext, event, formState, set } from '#page/core'
import type { Refused } from '#page/sync'
import { setSession } from './session-state'

/**
 * Updates only the named fields, so `unlock` and `next` outlast a failed attempt.
 */
const setForm = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'reauthenticate', field], value))

/**
 * The anchors make it cover the whole entry: `12345` and `123 456` both fail.
 */
const sixDigits = /^\d{6}$/

/**
 * The page's own reasons are tried first, then the server's codes, then the bare status: a 401
 * with the code `wrong-otp` is reported as a wrong code, not as an expired session. A reason that
 * isn't listed falls through to the later checks and at last to the general message.
 */
function reauthError({ translate }: EventContext, { reason, error, response }: { reason?: string } & Refused): string {
  if (reason === 'cancelled') return translate('reauth.cancelled', 'Re-authentication cancelled. You can try again.')
  if (reason === 'popup-blocked')
    return translate('reauth.popup-blocked', 'Allow pop-ups in your browser, then try again.')
  if (reason === 'no-https')
    return translate('reauth.no-https', 'This needs an address that begins with “https”. Ask whoever runs this server.')
  if (reason === 'expired') return translate('reauth.expired', 'Re-authentication expired. Please try again.')
  if (reason === 'other-account')
    return translate('reauth.other-account', 'That was another account. Choose the one that you sign in with here.')
  if (error?.code === 'too-many-tries')
    return translate('reauth.too-many', 'Too many attempts. Please wait five minutes and try again.')
  if (error?.code === 'two-factor-needed')
    return translate('reauth.code', 'Enter the six-digit code from your authenticator app.')
  if (error?.code === 'wrong-code' || error?.code === 'wrong-otp')
    return translate('reauth.wrong-code', 'Incorrect authentication code. Please try again.')
  if (error?.code === 'wrong-credentials')
    return translate('reauth.wrong-password', 'Wrong password. Please try again.')
  if (response?.status === 401) return translate('reauth.unknown', 'Your session has expired. Please sign in again.')
  return translate('reauth.failed', 'Could not re-authenticate. Please try again.')
}

type Proof = { password: string; code?: string } | { token: string; verifier: string }

/** Asks the server for a new session, by whatever proves who one is. */
function renew({ db }: EventContext, proof: Proof): EffectsMap {
  // Without an account there is nobody to renew the session for, so the form isn't marked as
  // submitting either.
  const accountId = db.currentAccount?.id
  if (accountId === undefined) return {}
  const { unlock } = formState(db, 'reauthenticate')
  // A session-only browser stays so with 0 days; others get 3650, the same as the default at
  // login.
  const sessionDays = db.env.sessionOnly ? 0 : 3650
  return {
    dbUpdates: setForm({ submitting: true, waiting: false, error: undefined }),
    backendRequests: [
      {
        request: ['reauthenticate', { accountId, ...proof, sessionDays, unlock }],
        onSuccess: event('reauth-succeeded', {}),
        onFailure: event('reauth-failed', {}),
      },
    ],
  }
}

export const events = defineEvents({
  'report-state-for-reauth': ({ db }) => {
    // The first report sets `reauthPending` and later ones stop here, so several refusals in a row
    // open one modal.
    const { reauthPending, loggingOut } = db.sessionState
    if (reauthPending || loggingOut) return undefined
    // With no account there is nobody to ask; `logout` then only forgets what is left.
    if (!db.currentAccount) return { dispatch: [event('logout', { force: true })] }
    return {
      dbUpdates: setSession({ reauthPending: true }),
      channel: 'disconnect',
      dispatch: [event('ask-for-password')],
    }
  },
  'ask-for-password': ({ db }) =>
    db.sessionState.reauthPending
      ? { dispatch: [event('open-modal', { modalKey: 'reauthenticate', onClose: event('ask-for-password') })] }
      : undefined,
  'request-reauthentication': (_context, { purpose, next }) => ({
    dispatch: [
      event('fill-form', { form: 'reauthenticate', values: { unlock: true, ...(next && { next }) } }),
      event('open-modal', {
        modalKey: 'reauthenticate',
        onClose: purpose
          ? event('open-settings', { page: `account/${purpose}` })
          : event('clear-form', { form: 'reauthenticate' }),
      }),
    ],
  }),
  'submit-reauth-password': (context) => {
    const { db, translate } = context
    // With `byResetWords` a code of any shape is sent on; otherwise a code that isn't empty must
    // have six digits.
    const { password, code = '', submitting, waiting, byResetWords } = formState(db, 'reauthenticate')
    // While `waiting` is set, a provider's window is expected to answer, so a password isn't sent
    // alongside it.
    if (submitting || waiting) return undefined
    if (!password) return { dbUpdates: setForm({ error: translate('reauth.password', 'Enter your password.') }) }
    // Whether one is needed the server knows: this may have changed while the page was cut off.
    if (code && !byResetWords && !sixDigits.test(code))
      return {
        dbUpdates: setForm({
          error: translate('reauth.code', 'Enter the six-digit code from your authenticator app.'),
        }),
      }
    return renew(context, { password, code })
  },
  'reauth-window-opened': () => ({ dbUpdates: setForm({ waiting: true, error: undefined }) }),
  'reauth-result': (context, { accountId, token, verifier, error }) => {
    // A failed attempt has set `waiting` to false, so an answer that comes later is dropped.
    if (!formState(context.db, 'reauthenticate').waiting) return undefined
    // A token is used only for the account that is signed in here. Everything else becomes a
    // failure, with the window's error as its reason.
    return token && accountId === context.db.currentAccount?.id
      ? renew(context, { token, verifier })
      : { dispatch: [event('reauth-failed', { reason: error })] }
  },
  'reauth-succeeded': ({ db }, { response }) => {
    if (!response) return undefined
    // Only a native page keeps the token; elsewhere undefined goes into both `authToken` and the
    // storage entry.
    const token = db.env.native ? response.token : undefined
    // Both are read now because `clear-form` is among the events dispatched below.
    const { unlock, next } = formState(db, 'reauthenticate')
    // `reauthPending` has to be false by the time the modal's `onClose` event is handled:
    // `ask-for-password` opens the modal again as long as it is true.
    return {
      dbUpdates: [
        set(['authToken'], token),
        set(['csrfToken'], response.csrfToken),
        ...setSession({ reauthPending: false, signInCount: (db.sessionState.signInCount ?? 0) + 1 }),
      ],
      storage: { current: { 'auth-token': token } },
      channel: 'connect',
      dispatch: [
        event('close-modal'),
        event('clear-form', { form: 'reauthenticate' }),
        // It says until when the settings are unlocked.
        ...(unlock ? [event('fetch-desk', { force: true })] : []),
        ...(next ? [next] : []),
      ],
    }
  },
  'reauth-failed': (context, refused) => ({
    dbUpdates: setForm({
      submitting: false,
      waiting: false,
      error: reauthError(context, refused),
      ...(refused.error?.code === 'two-factor-needed' && { codeNeeded: true }),
    }),
  }),
})

/*
 * Signs a visitor in by email and password or by a login token. The form lies in the database
 * under `ui.forms.login`; `login` checks it, marks it as submitting and posts to `/login`, and the
 * answer comes back as `login-succeeded` or `login-failed`. Success clears the form and hands the
 * response to `signInEffects`; failure frees the form for another try and shows the reason.
 */
import { defineEvents, type EffectsMap, type EventContext, event, formState, mergeEffects, set } from '#page/core'
import type { Refused } from '#page/sync'
import type { SessionDays } from '#protocol'
import { signInEffects } from './sign-in'

/** "indefinitely" */
export const longestSession: SessionDays = 3650

/**
 * Makes one update per named field, so the other fields keep their values. A field given as
 * undefined still gets its update, which is how an old `error` is cleared.
 */
const setLogin = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'login', field], value))

/** What stopped a sign-in, in words for the visitor. Asking for a one-time password is no failure. */
function loginError({ translate }: EventContext, { response, error }: Refused): string | undefined {
  if (error?.code === 'offline')
    return translate('login.offline', 'You are offline. Connect to the internet and try again.')
  if (error?.code === 'two-factor-needed') return undefined
  if (error?.code === 'wrong-otp') return translate('login.wrong-otp', 'Wrong one-time-password')
  if (error?.code === 'too-many-tries')
    return translate('login.too-many-tries', 'Too many attempts. Please wait five minutes and try again.')
  // Comes after the codes, so that a 401 carrying one of them gets its more exact message.
  if (response?.status === 401) return translate('login.wrong', 'Wrong email or password.')
  return translate('login.fault', 'Something went wrong on our end, please try again later.')
}

/** Other people may use this browser next: not even what an earlier session left stays. */
const leaveNothing: EffectsMap = {
  dispatchBefore: [event('forget-earlier-session')],
  clientStorage: 'session',
  dbUpdates: [set(['env', 'sessionOnly'], true)],
}

export const events = defineEvents({
  login: ({ db, translate }, { loginToken, sessionLength, topic, onSuccess }) => {
    const { email, password, otp, submitting, ...form } = formState(db, 'login')
    // A second press while the first request is under way does nothing.
    if (submitting) return undefined
    if (!loginToken && (!email || !password))
      return { dbUpdates: setLogin({ error: translate('login.wrong', 'Wrong email or password.') }) }
    // `??` lets a 0 through, and 0 is what makes `login-succeeded` apply `leaveNothing`; with `||`
    // it would turn into 3650.
    const sessionDays = sessionLength ?? form.sessionDays ?? longestSession
    return {
      dbUpdates: setLogin({ submitting: true, error: undefined }),
      webRequest: {
        method: 'POST',
        path: '/login',
        params: loginToken ? { loginToken, sessionDays } : { email, password, otp, sessionDays },
        onSuccess: event('login-succeeded', { topic, onSuccess, sessionLength: sessionDays }),
        onFailure: event('login-failed', {}),
      },
    }
  },
  'login-succeeded': ({ db }, { response, sessionLength, ...after }) =>
    response &&
    mergeEffects(
      sessionLength === 0 ? leaveNothing : undefined,
      { dispatchBefore: [event('clear-form', { form: 'login' })] },
      signInEffects(db, response, after),
    ),
  'login-failed': (context, refused) => {
    // Elsewhere the visitor gets a general message and is taken to the login form.
    const onLoginPage = context.db.topic[0] === 'login'
    return {
      dbUpdates: setLogin({
        submitting: false,
        error: onLoginPage ? loginError(context, refused) : context.translate('login.failed', 'Login failed.'),
        ...(refused.error?.code === 'two-factor-needed' && { otpRequired: true }),
      }),
      dispatch: onLoginPage ? undefined : [event('switch-topic', { topic: ['login'] })],
    }
  },
})

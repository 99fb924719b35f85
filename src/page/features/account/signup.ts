/*
 * Handles signing up, from the captcha's answer through the web request to its success or failure.
 * Progress lives in the signup form of the state: submitting blocks a second request, and a
 * failure releases it again. A success that brings a response signs the visitor in, while one
 * without a response marks the form as mailSent.
 */
import { defineEvents, type Environment, type EventContext, event, formState, set } from '#page/core'
import type { Refused } from '#page/sync'
import { signInEffects } from './sign-in'

export const shortestPassword = 8

/**
 * With no clientConfig, or with the captchaKey "none", no captcha is asked for; any other key
 * makes it a condition for sending.
 */
export const captchaNeeded = ({ clientConfig }: Environment): boolean =>
  clientConfig !== undefined && clientConfig.captchaKey !== 'none'

/**
 * Makes one update per field, so the form's other fields keep their values. A field given as
 * undefined still yields an update, which is how old errors get cleared.
 */
const setSignup = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'signup', field], value))

/**
 * Known codes get their own sentence, then the message that came with the error is used, and the
 * general text is left for a refusal with neither.
 */
function signupError({ translate }: EventContext, { error }: Refused): string {
  if (error?.code === 'email-taken')
    return translate(
      'signup.email-taken',
      'There is already an account with this email address. Sign in, or use another address.',
    )
  if (error?.code === 'offline')
    return translate('signup.offline', 'You are offline. Connect to the internet and try again.')
  return error?.message ?? translate('signup.fault', 'Something went wrong on our end, please try again later.')
}

/**
 * On success with a response, clear-form goes under dispatchBefore, because the sign-in effects
 * spread after it can bring a dispatch of their own that would overwrite one set here.
 */
export const events = defineEvents({
  'captcha-answered': (_context, { token, error }) => ({
    dbUpdates: setSignup({ captchaToken: token, captchaError: error }),
  }),
  signup: ({ db, translate }, { topic, onSuccess, document }) => {
    const { email, honeypot, submitting, captchaToken, invitationToken, ...form } = formState(db, 'signup')
    // A second click while the request is running has no effect at all.
    if (submitting) return undefined
    if (captchaNeeded(db.env) && !captchaToken)
      return {
        dbUpdates: setSignup({
          captchaError: translate('captcha.needed', 'Please complete the verification before signing up.'),
        }),
      }
    // Only programs fill in a field that nobody sees. They are not told that nothing was sent.
    if (honeypot) return { dispatch: [event('signup-succeeded', {})] }

    // The start parameters travel as one encoded JSON string: { via: "x" } becomes
    // %7B%22via%22%3A%22x%22%7D, and an empty object is sent as undefined. The form's own via
    // takes precedence over the one among them.
    const { startQueryParams = {} } = db.sessionState
    return {
      dbUpdates: setSignup({ submitting: true, error: undefined, captchaError: undefined }),
      webRequest: {
        method: 'POST',
        path: '/signup',
        params: {
          email,
          language: db.env.locale,
          via: form.via ?? startQueryParams['via'],
          captchaToken,
          invitationToken,
          startParams:
            Object.keys(startQueryParams).length > 0 ? encodeURIComponent(JSON.stringify(startQueryParams)) : undefined,
          document,
        },
        onSuccess: event('signup-succeeded', { topic, onSuccess }),
        onFailure: event('signup-failed', {}),
      },
    }
  },
  'signup-succeeded': ({ db }, { response, topic = ['welcome'], onSuccess }) =>
    response
      ? {
          dispatchBefore: [event('clear-form', { form: 'signup' })],
          ...signInEffects(db, response, { topic, onSuccess }),
        }
      : { dispatch: [event('fill-form', { form: 'signup', values: { mailSent: true } })] },
  'signup-failed': (context, refused) => ({
    dbUpdates: setSignup({
      submitting: false,
      error: signupError(context, refused),
      // A proof is good for one try.
      captchaToken: undefined,
      tries: (formState(context.db, 'signup').tries ?? 0) + 1,
    }),
  }),
})

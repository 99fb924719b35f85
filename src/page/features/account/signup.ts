import { set } from '#domain/operations'
import { defineEvents, type EventContext, formState } from '#page/core'
import type { Refused } from '#page/sync/types'
import { sessionState } from './session-state'
import { signInEffects } from './sign-in'

export const shortestPassword = 8

const setSignup = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'signup', field], value))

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

export const events = defineEvents({
  signup: ({ db, translate }, { topic, onSuccess, document }) => {
    const form = formState(db, 'signup')
    const { email, password = '', honeypot } = form
    if (form.submitting) return undefined
    if (password.length < shortestPassword)
      return {
        dbUpdates: setSignup({
          error: translate('signup.short-password', 'Choose a password of at least %1 characters.', [shortestPassword]),
        }),
      }
    // Only programs fill in a field that nobody sees. They are not told that nothing was sent.
    if (honeypot) return { dispatch: [['signup-succeeded', {}]] }

    const { startQueryParams = {} } = sessionState(db)
    return {
      dbUpdates: setSignup({ submitting: true, error: undefined }),
      webRequest: {
        method: 'POST',
        path: '/signup',
        params: {
          email,
          password,
          via: form.via ?? startQueryParams['via'],
          startParams:
            Object.keys(startQueryParams).length > 0 ? encodeURIComponent(JSON.stringify(startQueryParams)) : undefined,
          document,
        },
        onSuccess: ['signup-succeeded', { topic, onSuccess }],
        onFailure: ['signup-failed', {}],
      },
    }
  },
  'signup-succeeded': ({ db }, { response, topic = ['welcome'], onSuccess }) => {
    if (!response) return { dispatch: [['fill-form', { form: 'signup', values: { mailSent: true } }]] }
    const { password } = formState(db, 'signup')
    return {
      dispatchBefore: [
        ['clear-form', { form: 'signup' }],
        // The next screen changes the name, which nobody may without a password.
        ['fill-form', { form: 'welcome', values: { password } }],
      ],
      ...signInEffects(db, response, { topic, onSuccess }),
    }
  },
  'signup-failed': (context, refused) => ({
    dbUpdates: setSignup({ submitting: false, error: signupError(context, refused) }),
  }),
})

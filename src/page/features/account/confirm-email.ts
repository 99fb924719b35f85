/*
 * Confirms an email address with the token from a mail. One event sends the token, and the answer
 * comes back as 'email-confirmed' or 'email-not-confirmed'. Where a confirmed person lands depends
 * on who is signed in here: a new session, the login, the desk or the next step of onboarding. A
 * refusal leads to the login, to the desk or to an error in the form.
 */
import { type AppDb, defineEvents, event, formState, set } from '#page/core'
import type { Refused } from '#page/sync'
import { signInEffects } from './sign-in'

/** The mail belongs to an account with a password: whoever has it confirms the address by signing in. */
const needsSignIn = (db: AppDb, error: Refused['error']) => !db.currentAccount && error?.code === 'forbidden'

/**
 * A token in the event goes before one in the form, and that before the one in the address of the
 * page. A blank one sends nothing; 'one two  three four' goes out as 'one-two-three-four'.
 */
export const events = defineEvents({
  'confirm-email': ({ db }, { token = formState(db, 'confirm-email').token || db.topic[1], isMine }) =>
    token?.trim()
      ? {
          backendRequests: [
            {
              // Four words, however they were copied.
              request: ['confirm-email', { token: token.trim().replace(/\s+/g, '-'), isMine }],
              onSuccess: event('email-confirmed', {}),
              onFailure: event('email-not-confirmed', {}),
            },
          ],
        }
      : undefined,
  'email-confirmed': ({ db, translate }, { response }) => {
    const { account, address, token, csrfToken } = response ?? {}
    // An address in the answer ends the matter here, even if an account came with it: it is put in
    // the form and nobody is signed in.
    if (address)
      return { dispatch: [event('set-form-field', { form: 'confirm-email', field: 'address', value: address })] }
    // Passes no error on, so the other event picks its own text: link already used if the current
    // account is confirmed, wrong token otherwise.
    if (!account) return { dispatch: [event('email-not-confirmed', {})] }
    const welcome = {
      kind: 'success',
      bubble: true,
      duration: 3000,
      text: translate('confirm-email.done', 'Email confirmed!'),
    } as const
    // Whoever follows the link in another browser is signed in there by it.
    if (csrfToken) return signInEffects(db, { account, token, csrfToken }, { onSuccess: event('add-toast', welcome) })
    // Without a CSRF token there is no new session, so the person still has to sign in.
    if (!db.currentAccount)
      return {
        dispatch: [event('switch-topic', { topic: ['login'] }), event('add-toast', welcome)],
      }
    // The link may belong to another account than the one that is signed in.
    const isOwn = db.currentAccount?.id === account.id
    // Page and storage change together or not at all, so a reload finds the same account as before
    // it.
    return {
      dbUpdates: isOwn ? [set(['currentAccount'], account)] : [],
      storage: isOwn ? { current: { 'current-account': account } } : undefined,
      dispatch: [
        account.userSettings.welcome?.setupDone
          ? event('switch-topic', { topic: ['desk'], force: true })
          : event('next-onboarding-step'),
        event('add-toast', welcome),
      ],
    }
  },
  'email-not-confirmed': ({ db, translate }, { error }) => ({
    dispatch: needsSignIn(db, error)
      ? [
          event('continue-after-sign-in', { path: `/welcome/${db.topic[1] ?? formState(db, 'confirm-email').token}` }),
          event('switch-topic', { topic: ['login'] }),
          event('add-toast', { kind: 'info', text: error?.message ?? '' }),
        ]
      : !error && db.currentAccount?.confirmed
        ? // The same link again, most likely.
          [
            event('switch-topic', { topic: ['desk'], force: true }),
            event('add-toast', {
              kind: 'info',
              text: translate('confirm-email.again', 'This link was used already: your email address is confirmed.'),
            }),
          ]
        : [
            event('set-form-field', {
              form: 'confirm-email',
              field: 'error',
              value:
                error?.message ??
                translate(
                  'confirm-email.wrong',
                  'This token is wrong or has expired. Compare it with the last email that we sent you.',
                ),
            }),
          ],
  }),
})

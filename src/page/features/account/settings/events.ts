/*
 * Handles the events of the account settings. Each handler returns a description of state changes,
 * backend requests, fetches or further events, and does none of that itself. The dialogs put their
 * input into forms; handlers read it there, check it and send it through ask, which ties a refusal
 * to the form it came from. On success a follow-up event clears the form, moves it to its next
 * step or fetches lists that have become stale.
 */
import { type AppEvent, defineEvents, event, formState, set } from '#page/core'
import type { DataRequest } from '#page/sync'
import { remoteQuery } from '#protocol'
import { shortestPassword } from '../signup'

/**
 * The forms whose errors can be written by setForm. A new dialog that uses ask needs its key here.
 */
type Form = 'display-name' | 'change-email' | 'change-password' | 'delete-account'

/**
 * Makes one write per given field, so fields that are not named keep their values. A field given
 * as undefined is written too, which is how an old error or a used code is removed.
 */
const setForm = (form: Form, fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', form, field], value))

/** One request whose refusal is told in the form that sent it. */
const ask = (form: Form, request: DataRequest['request'], onSuccess: AppEvent) => ({
  dbUpdates: setForm(form, { error: undefined }),
  backendRequests: [{ request, onSuccess, onFailure: event('account-request-failed', { form }) } as DataRequest],
})

/**
 * Builds the toast as an event, so that it can wait as the follow-up of a request.
 */
const done = (text: string): AppEvent => event('add-toast', { kind: 'success', bubble: true, duration: 3000, text })

/**
 * Packs several follow-ups into one event, because a request takes a single onSuccess.
 */
const both = (...events: AppEvent[]): AppEvent => event('run-events', { events })

/**
 * Requests for one session or one recovered work carry the id in requestKey, so recover-work 12
 * and recover-work 13 show their progress separately. Mail switches are written to the state
 * before the answer; if the request fails, the preferences are fetched again and replace that
 * guess. A refusal with the code locked gets its own text, another one shows its message, or a
 * general sentence if it has none. It also unsets confirmed, so a deletion must be ticked anew.
 */
export const events = defineEvents({
  'lock-settings': () => ({
    backendRequests: [{ request: ['lock-settings', {}], onSuccess: event('fetch-desk', { force: true }) }],
  }),

  'save-display-name': ({ db }) => {
    // A name of spaces becomes empty and nothing is sent; the form then stays as it is.
    const name = formState(db, 'display-name').name?.trim()
    return name
      ? ask('display-name', ['update-profile', { name }], event('clear-form', { form: 'display-name' }))
      : undefined
  },
  'change-profile-image': ({ translate }, { file }) => ({
    backendRequests: [
      {
        request: ['set-profile-image', file ? {} : { remove: true }],
        file,
        notifyError: true,
        errorNotice: { text: translate('profile.image-failed', 'The picture could not be saved. Please try again.') },
      },
    ],
  }),
  // All texts are read when the page starts.
  'set-interface-language': (_context, { language }) => ({
    backendRequests: [{ request: ['update-profile', { language }], notifyError: true, onSuccess: event('reload-app') }],
  }),

  'send-email-code': ({ db, translate }, { resend }) => {
    // Without an account the current address counts as empty, so the comparison below still works.
    const { email: current = '', pendingEmail } = db.currentAccount ?? {}
    const typed = formState(db, 'change-email').email?.trim() ?? ''
    // Resending goes to the address the account is waiting to confirm, and falls back to the form
    // if none is known. A first sending ignores the pending address, since the user may just have
    // typed another.
    const email = resend ? (pendingEmail ?? typed) : typed
    const fail = (error: string) => ({ dbUpdates: setForm('change-email', { error }) })
    // Must stand before the comparison: with no current address, an empty input would otherwise be
    // called the same address.
    if (!email) return fail(translate('email.needed', 'Enter an email address.'))
    // Capitals do not make an address different, so retyping the current one in upper case is
    // refused here without a request.
    if (email.toLowerCase() === current.toLowerCase())
      return fail(translate('email.same', 'Enter a different email address.'))
    // Passes the trimmed address on, and email-code-sent writes it into the form, so the next step
    // names exactly the address that was used.
    return ask('change-email', ['send-email-code', { email }], event('email-code-sent', { email }))
  },
  'email-code-sent': (_context, { email }) => ({
    dbUpdates: setForm('change-email', { sent: true, email, code: undefined, error: undefined }),
  }),
  'confirm-email-code': ({ db, translate }) => {
    const { code = '' } = formState(db, 'change-email')
    return ask(
      'change-email',
      ['confirm-email-code', { code: code.trim() }],
      both(event('clear-form', { form: 'change-email' }), done(translate('email.changed', 'Email address changed'))),
    )
  },

  'submit-new-password': ({ db, read, translate }) => {
    // The password form submits without looking at the request itself, so this check is what drops
    // a second Enter while the first is under way.
    if (read('request-state', 'set-password')?.loading) return undefined
    // The confirmation has no default: left undefined, it differs from any password that passes
    // the length check.
    const { password = '', confirmation } = formState(db, 'change-password')
    const fail = (error: string) => ({ dbUpdates: setForm('change-password', { error }) })
    // The password is measured and sent untrimmed, so spaces at its ends count.
    if (password.length < shortestPassword)
      return fail(translate('password.short', 'Minimum %1 characters', [shortestPassword]))
    if (password !== confirmation) return fail(translate('password.differs', 'Passwords do not match.'))
    return ask(
      'change-password',
      ['set-password', { password }],
      both(
        event('clear-form', { form: 'change-password' }),
        // Everybody else who knew the old one is signed out.
        event('sessions-changed'),
        done(translate('password.changed', 'Password changed')),
      ),
    )
  },
  'end-session': (_context, { sessionId }) => ({
    backendRequests: [
      {
        request: ['end-session', { sessionId }],
        requestKey: `end-session ${sessionId}`,
        notifyError: true,
        onSuccess: event('sessions-changed'),
      },
    ],
  }),
  'recover-work': (_context, { recoveryId }) => ({
    backendRequests: [
      {
        request: ['recover-work', { recoveryId }],
        requestKey: `recover-work ${recoveryId}`,
        notifyError: true,
        onSuccess: event('work-recovered', {}),
      },
    ],
  }),
  'work-recovered': (_context, { response }) => ({
    remoteFetches: [{ ...remoteQuery('recoveries'), force: true }],
    dispatch: response ? [event('close-modal'), event('switch-topic', { topic: ['drafts', response.draftId] })] : [],
  }),
  'sessions-changed': () => ({ remoteFetches: [{ ...remoteQuery('sessions'), force: true }] }),

  'account-request-failed': ({ translate }, { form, error }) => ({
    dbUpdates: setForm(form, {
      confirmed: undefined,
      error:
        error?.code === 'locked'
          ? translate('account.locked', 'Your session has expired. Reauthenticate, then retry.')
          : (error?.message ?? translate('account.failed', "We couldn't complete this request. Please try again.")),
    }),
  }),

  'update-email-preferences': ({ db }, { changes }) => ({
    dbUpdates: [set(['emailPreferences', 'kinds'], { ...db.emailPreferences?.kinds, ...changes })],
    backendRequests: [
      {
        request: ['update-email-preferences', { changes }],
        notifyError: true,
        onFailure: event('email-preferences-saved'),
      },
    ],
  }),
  'turn-off-all-newsletters': () => ({
    backendRequests: [
      { request: ['turn-off-all-newsletters', {}], notifyError: true, onSuccess: event('email-preferences-saved') },
    ],
  }),
  'email-preferences-saved': () => ({
    remoteFetches: [{ ...remoteQuery('email-preferences'), force: true }],
  }),

  'review-account-deletion': () => ({
    dbUpdates: setForm('delete-account', { open: true, works: undefined, last: false, error: undefined }),
    backendRequests: [
      {
        request: ['review-account-deletion', {}],
        onSuccess: event('account-reviewed', {}),
        onFailure: event('account-request-failed', { form: 'delete-account' }),
      },
    ],
  }),
  'account-reviewed': (_context, { response }) => ({
    dbUpdates: setForm('delete-account', { works: response?.works ?? [] }),
  }),
  'delete-own-account': ({ db }) => {
    // Without the tick the handler returns nothing and no request leaves, whatever the button
    // allowed. A reason of spaces becomes undefined, not an empty text.
    const { confirmed, reason } = formState(db, 'delete-account')
    return confirmed
      ? ask('delete-account', ['delete-own-account', { reason: reason?.trim() || undefined }], event('account-deleted'))
      : undefined
  },
})

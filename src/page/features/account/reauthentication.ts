import { set } from '#domain/operations'
import { defineEvents, type EventContext, formState } from '#page/core'
import type { Refused } from '#page/sync/types'
import { sessionState, setSession } from './session-state'

const setForm = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'reauthenticate', field], value))

function reauthError({ translate }: EventContext, { error, response }: Refused): string {
  if (error?.code === 'too-many-tries')
    return translate('reauth.too-many', 'Too many attempts. Please wait five minutes and try again.')
  if (error?.code === 'wrong-code' || error?.code === 'wrong-otp')
    return translate('reauth.wrong-code', 'Incorrect authentication code. Please try again.')
  if (error?.code === 'wrong-credentials')
    return translate('reauth.wrong-password', 'Wrong password. Please try again.')
  if (response?.status === 401) return translate('reauth.unknown', 'Your session has expired. Please sign in again.')
  return translate('reauth.failed', 'Could not re-authenticate. Please try again.')
}

export const events = defineEvents({
  'report-state-for-reauth': ({ db }) => {
    const { reauthPending, loggingOut } = sessionState(db)
    if (reauthPending || loggingOut) return undefined
    if (!db.currentAccount) return { dispatch: [['logout', { force: true }]] }
    return {
      dbUpdates: setSession({ reauthPending: true }),
      channel: 'disconnect',
      dispatch: [['ask-for-password']],
    }
  },
  'ask-for-password': ({ db }) =>
    sessionState(db).reauthPending
      ? { dispatch: [['open-modal', { modalKey: 'reauthenticate', onClose: ['ask-for-password'] }]] }
      : undefined,
  'request-reauthentication': (_context, { purpose }) => ({
    dispatch: [
      ['fill-form', { form: 'reauthenticate', values: { unlock: true } }],
      ['open-modal', { modalKey: 'reauthenticate', onClose: ['open-settings', { page: `account/${purpose}` }] }],
    ],
  }),
  'submit-reauth-password': ({ db, translate }) => {
    const { password, code, submitting, unlock } = formState(db, 'reauthenticate')
    const { id: accountId, twoFactor } = db.currentAccount ?? {}
    if (submitting || accountId === undefined) return undefined
    if (!password) return { dbUpdates: setForm({ error: translate('reauth.password', 'Enter your password.') }) }
    if (twoFactor && !/^\d{6}$/.test(code ?? ''))
      return {
        dbUpdates: setForm({
          error: translate('reauth.code', 'Enter the six-digit code from your authenticator app.'),
        }),
      }
    const sessionDays = db.env.storedValues?.['use-session-storage'] ? 0 : 3650
    return {
      dbUpdates: setForm({ submitting: true, error: undefined }),
      backendRequests: [
        {
          request: ['reauthenticate', { accountId, password, code, sessionDays, unlock }],
          onSuccess: ['reauth-succeeded', {}],
          onFailure: ['reauth-failed', {}],
        },
      ],
    }
  },
  'reauth-succeeded': ({ db }, { response }) => {
    if (!response) return undefined
    const token = db.env.native ? response.token : undefined
    return {
      dbUpdates: [
        set(['authToken'], token),
        set(['csrfToken'], response.csrfToken),
        ...setSession({ reauthPending: false, signInCount: (sessionState(db).signInCount ?? 0) + 1 }),
      ],
      storage: { current: { 'auth-token': token } },
      channel: 'connect',
      dispatch: [
        ['close-modal'],
        ['clear-form', { form: 'reauthenticate' }],
        // It says until when the settings are unlocked.
        ...(formState(db, 'reauthenticate').unlock ? [['fetch-desk', { force: true }] as const] : []),
      ],
    }
  },
  'reauth-failed': (context, refused) => ({
    dbUpdates: setForm({ submitting: false, error: reauthError(context, refused) }),
  }),
})

import { set } from '#domain/operations'
import { type AppEvent, defineEvents, formState, type TopicEffects } from '#page/core'
import type { CreateScriptRequest } from '#protocol'
import { checkInviteEmails } from './invite-emails'
import { welcomeSteps } from './types'

const setForm = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'welcome', field], value))

const toDesk: AppEvent = ['switch-topic', { topic: ['desk'], force: true }]

/** The link in a mail leads here too, in whatever browser it is followed. */
export const enterWelcome: TopicEffects = ({ db }, topic) => {
  const [, token] = topic
  const account = db.currentAccount
  if (!token && account?.userSettings.welcome?.setupDone) return { dispatch: [toDesk] }
  return {
    navigate: { path: '/welcome', topic },
    dbUpdates: [set(['ui', 'welcome'], { step: token || !account ? 'confirm' : 'name' })],
    dispatch: token ? [['confirm-email', { token }]] : [],
  }
}

export const events = defineEvents({
  'show-onboarding-step': (_context, { step }) => ({ dbUpdates: [set(['ui', 'welcome'], { step })] }),
  'next-onboarding-step': ({ read }) => {
    const next = welcomeSteps[welcomeSteps.indexOf(read('welcome-step') as 'name') + 1]
    return { dispatch: [next ? ['show-onboarding-step', { step: next }] : ['finish-onboarding', { toDesk: true }]] }
  },

  'save-welcome-name': ({ db, translate }) => {
    const { id: accountId, name: own = '' } = db.currentAccount ?? {}
    const { name: typed = own, password, busy } = formState(db, 'welcome')
    const name = typed.trim()
    if (busy || !accountId) return undefined
    if (!name) return { dbUpdates: setForm({ error: translate('welcome.no-name', 'Name cannot be empty') }) }
    if (name === own) return { dispatch: [['next-onboarding-step']] }
    return {
      dbUpdates: setForm({ busy: true, error: undefined }),
      backendRequests: [
        {
          request: ['reauthenticate', { accountId, password, unlock: true }],
          onSuccess: ['welcome-unlocked', { name }],
          onFailure: ['welcome-failed', {}],
        },
      ],
    }
  },
  'welcome-unlocked': (_context, { name, response }) => ({
    dispatchBefore: [['reauth-succeeded', { response }]],
    dbUpdates: setForm({ busy: false, password: undefined }),
    backendRequests: [
      { request: ['update-profile', { name }], onSuccess: ['lock-settings'], onFailure: ['welcome-failed', {}] },
    ],
    dispatch: [['next-onboarding-step']],
  }),
  'welcome-failed': ({ translate }, { error }) => ({
    dbUpdates: setForm({
      busy: false,
      error: error?.message ?? translate('welcome.failed', 'Error setting up account, try again.'),
    }),
  }),

  'finish-onboarding': (_context, params) => ({
    dispatch: [
      ['clear-form', { form: 'welcome' }],
      ['set-user-setting', { path: ['welcome', 'setupDone'], value: true }],
      ...(params.toDesk ? [toDesk] : []),
    ],
  }),

  'invite-and-start': ({ db, newId, translate }) => {
    const form = formState(db, 'welcome')
    const { emails, errors } = checkInviteEmails(form.emails ?? [], translate)
    if (emails.length === 0) errors[0] = translate('welcome.no-address', 'Enter a valid email address.')
    if (form.busy || Object.keys(errors).length > 0) return { dbUpdates: setForm({ emailErrors: errors }) }
    const params: CreateScriptRequest = {
      edition: db.appId,
      id: newId(),
      meta: { writtenBy: db.currentAccount?.name },
    }
    return {
      dbUpdates: setForm({ busy: true, emailErrors: {}, error: undefined }),
      webRequest: {
        method: 'POST',
        path: '/scripts',
        params,
        onSuccess: ['shared-script-created', { emails }],
        onFailure: ['welcome-failed', {}],
      },
    }
  },
  'shared-script-created': ({ translate }, { emails, response }) => {
    if (!response) return undefined
    const { scriptId, draftId } = response
    const open: AppEvent = ['open-first-script', { draftId }]
    return {
      backendRequests: [
        {
          request: ['send-invitations', { scriptId, role: 'author', recipients: emails.map((email) => ({ email })) }],
          onSuccess: open,
          onFailure: open,
          errorNotice: { text: translate('share.not-sent', 'The invitation could not be made. Please try again.') },
        },
      ],
    }
  },
  'open-first-script': (_context, { draftId }) => ({
    dispatch: [
      ['finish-onboarding', {}],
      ['fetch-desk', { force: true }],
      ['switch-topic', { topic: ['drafts', draftId] }],
    ],
  }),
})

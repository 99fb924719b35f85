/*
 * Leads a new account from confirming its address through name, password and questions to the
 * desk, a first shared script or the place it came for. Handlers return effects and leave the work
 * to the core, so a request goes on in the event named for its success or failure. The present
 * step is kept in ui.welcome, and what is typed, with its errors and the busy mark, in the welcome
 * form. While ui.welcome.tried is set the questions are only tried out, and neither answers nor
 * setupDone are saved.
 */
import { nextStep } from '#domain/onboarding'
import { type AppEvent, defineEvents, event, formState, saveSetting, set, setting } from '#page/core'
import { continueTarget, shortestPassword } from '#page/features/account'
import { type CreateScriptRequest, remoteQuery } from '#protocol'
import { answersOf, toDesk } from './entering'
import { checkInviteEmails } from './invite-emails'
import { welcomeWorkflows } from './questions'
import { welcomeSteps } from './types'
import { filmForReaders, firstGuide, welcomeStep } from './where'

/**
 * Makes one update for each given field, so the other fields of the form keep their values.
 */
const setForm = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'welcome', field], value))

export const events = defineEvents({
  'try-welcome-questions': () => ({
    dispatch: [event('switch-topic', { topic: ['welcome', 'test'], force: true })],
  }),
  'show-onboarding-step': (_context, { step }) => ({ dbUpdates: [set(['ui', 'welcome'], { step })] }),
  'next-onboarding-step': ({ db, read }) => {
    // A step that isn't in welcomeSteps has index -1, so the search then begins at 0 with the
    // first step.
    const later = welcomeSteps.slice(welcomeSteps.indexOf(welcomeStep(read) as 'name') + 1)
    // The name step is passed over for an account that is already complete.
    const next = later.find((step) => step !== 'name' || !db.currentAccount?.complete)
    // An account that was set up earlier finishes at once, even with steps left, for instance when
    // it came back by a link only to confirm its address.
    const isOver = next === undefined || db.currentAccount?.userSettings.welcome?.setupDone
    return {
      dispatch: [isOver ? event('finish-onboarding', { toDesk: true }) : event('show-onboarding-step', { step: next })],
    }
  },

  'answer-welcome-question': ({ db }, { id, value }) => {
    const tried = db.ui.welcome?.tried
    // Answering a question again replaces its earlier value. The next step is worked out from this
    // merged object, as the store doesn't hold the new answer yet.
    const answers = { ...(tried ?? answersOf(db.currentAccount)), [id]: value }
    const next = nextStep(welcomeWorkflows[db.appId], answers)
    // Has to come before the saving below, so that trying the questions never touches the
    // account's answers.
    if (tried) return { dbUpdates: [set(['ui', 'welcome', 'tried'], answers)] }
    const saved: AppEvent = saveSetting(setting('welcome', 'answers'), answers)
    if ('question' in next) return { dispatch: [saved] }
    // No question is left here. Only a result of exactly true leads to the desk; anything else
    // goes on to the start step. Within this handler the name hides the imported toDesk event.
    const toDesk = next.result['toDesk'] === true
    return {
      dispatch: [
        saved,
        ...(toDesk
          ? [event('finish-onboarding', { toDesk }), { event: filmForReaders, delayMs: 1024 }]
          : [event('show-onboarding-step', { step: 'start' })]),
      ],
    }
  },

  'submit-account-setup': ({ db, translate }) => {
    // The account's name stands in only while the field is untouched. A field that was emptied
    // holds an empty text, which is kept and reported as an error.
    const { name = db.currentAccount?.name ?? '', password = '', busy } = formState(db, 'welcome')
    if (busy) return undefined
    // Both checks are made, so a missing name and a short password are told together. The name is
    // judged and sent without surrounding spaces, the password exactly as typed.
    const errors = [
      ...(name.trim() ? [] : [translate('welcome.no-name', 'Name cannot be empty')]),
      ...(password.length < shortestPassword
        ? [translate('welcome.short-password', 'Password needs %1 characters minimum', [shortestPassword])]
        : []),
    ]
    if (errors.length > 0) return { dbUpdates: setForm({ errors }) }
    return {
      dbUpdates: setForm({ busy: true, errors }),
      backendRequests: [
        {
          request: ['set-up-account', { name: name.trim(), password }],
          onSuccess: event('account-set-up'),
          onFailure: event('account-not-set-up', {}),
        },
      ],
    }
  },
  /** Whoever came for something, such as an invitation, gets there now. */
  'account-set-up': ({ db }) => {
    // With a target, the stored one is cleared so that it isn't followed a second time, and
    // onboarding finishes without the desk because this same window moves on to the target.
    // Without one, the next step follows.
    const target = continueTarget(db)
    return target === undefined
      ? { dispatch: [event('clear-form', { form: 'welcome' }), event('next-onboarding-step')] }
      : {
          storage: { current: { 'continue-at': undefined } },
          dispatch: [event('finish-onboarding', {})],
          openWindow: { url: target, target: '_self' },
        }
  },
  'account-not-set-up': ({ translate }, { error }) => ({
    dbUpdates: setForm({
      busy: false,
      errors: [error?.message ?? translate('welcome.failed', 'Error setting up account, try again.')],
    }),
  }),

  'check-confirmation': () => ({
    remoteFetches: [{ ...remoteQuery('current-account'), force: true, onSuccess: event('confirmation-checked') }],
  }),
  'confirmation-checked': ({ db, translate }) => ({
    dispatch: db.currentAccount?.confirmed
      ? [event('next-onboarding-step')]
      : [
          event('set-form-field', {
            form: 'confirm-email',
            field: 'error',
            value: translate(
              'confirm.not-yet',
              'This address is not confirmed yet. Enter the words of our last email.',
            ),
          }),
        ],
  }),
  'resend-confirmation': () => ({
    backendRequests: [
      { request: ['resend-confirmation', {}], notifyError: true, onSuccess: event('confirmation-resent') },
    ],
  }),
  'leave-confirmation': ({ db }) => ({
    dispatch: [
      event('clear-form', { form: 'confirm-email' }),
      event('switch-topic', { topic: [db.currentAccount ? 'desk' : 'signup'], force: true }),
    ],
  }),
  'confirmation-resent': ({ translate }) => ({
    dispatch: [
      event('clear-form', { form: 'confirm-email' }),
      event('add-toast', {
        kind: 'success',
        bubble: true,
        duration: 3000,
        text: translate('confirm.resent', 'A new email is on its way'),
      }),
    ],
  }),

  'welcome-failed': ({ translate }, { error }) => ({
    dbUpdates: setForm({
      busy: false,
      error: error?.message ?? translate('welcome.failed', 'Error setting up account, try again.'),
    }),
  }),

  'finish-onboarding': ({ db }, params) =>
    db.ui.welcome?.tried
      ? { dbUpdates: [set(['ui', 'welcome', 'step'], 'preview')] }
      : {
          dispatch: [
            event('clear-form', { form: 'welcome' }),
            saveSetting(setting('welcome', 'setupDone'), true),
            ...(params.toDesk ? [toDesk] : []),
          ],
        },

  'invite-and-start': ({ db, newId, translate }) => {
    const form = formState(db, 'welcome')
    const { emails, errors } = checkInviteEmails(form.emails ?? [], translate)
    // Fields left blank need not give an error of their own, so the first one gets this message,
    // which also makes the check below stop the request.
    if (emails.length === 0) errors[0] = translate('welcome.no-address', 'Enter a valid email address.')
    // One bad address holds back everything, even if the others are fine, and while a request is
    // running a second press creates no second script.
    if (form.busy || Object.keys(errors).length > 0) return { dbUpdates: setForm({ emailErrors: errors }) }
    const params: CreateScriptRequest = {
      edition: db.appId,
      id: newId(),
      meta: { writtenBy: db.currentAccount?.name },
    }
    // The script is created first because the invitations need its id. The checked addresses
    // travel in the success event, so later changes to the form don't matter.
    return {
      dbUpdates: setForm({ busy: true, emailErrors: {}, error: undefined }),
      webRequest: {
        method: 'POST',
        path: '/scripts',
        params,
        onSuccess: event('shared-script-created', { emails }),
        onFailure: event('welcome-failed', {}),
      },
    }
  },
  'shared-script-created': ({ translate }, { emails, response }) => {
    if (!response) return undefined
    const { scriptId, draftId } = response
    // Used for success and failure alike: the script exists by now, so its draft is opened even if
    // the invitations could not be sent, and a notice tells of that.
    const open: AppEvent = event('open-first-script', { draftId })
    return {
      dispatch: [event('tell-of-waiting-mail')],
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
      event('finish-onboarding', {}),
      event('fetch-desk', { force: true }),
      event('switch-topic', { topic: ['drafts', draftId] }),
      firstGuide,
    ],
  }),
})

/*
 * Puts the account feature together from its modules: events, subscriptions, screens, dialogs and
 * watchers become one definition, and some views and helpers are passed on. Code of the screens
 * and a second set of events come by separate imports. Topics tie the tables together: the same
 * key, such as 'session/oauth', names both what runs on entering and the screen that is shown, so
 * a key has to be changed in both places.
 */
import { at, defineEffects, defineFeature, defineSubscriptions, event } from '#page/core'
import { lazyPart } from '#page/kit'
import * as consent from './consent'
import * as forgetting from './forgetting'
import * as login from './login'
import * as providers from './providers'
import * as screens from './screens'
import * as sessionCheck from './session-check'
import * as settings from './settings'
import { proposeShortSession, rememberSharedBrowser } from './shared-browser'
import * as usedClients from './used-clients'

export { continueTarget } from './continue-target'
export { MailSettings } from './settings'
export { guestSignInEffects, signInEffects } from './sign-in'
export { shortestPassword } from './signup'
export type { AfterSignIn } from './types'
export { EditionPitch } from './views/edition-pitch'
export { LegalLink } from './views/legal-disclaimer'
export { MailNote } from './views/mail-note'
export { PasswordField } from './views/password-field'
export { PasswordStrengthMeter } from './views/password-strength-meter'
export { SessionPage } from './views/session-page'
export { TeamAccountText } from './views/team-account-text'

/**
 * The import stands inside a function, so the code is not fetched along with this module. Whoever
 * comes to this screen without being signed in is sent to the login first, and the address is kept
 * for afterwards.
 */
const ConsentScreen = lazyPart(async () => (await import('./views/consent-screen')).ConsentScreen)
/**
 * Stands under `modals` and not under `screens`, so it has no topic of its own.
 */
const ReauthenticateDialog = lazyPart(async () => (await import('./views/reauthenticate-dialog')).ReauthenticateDialog)
const LoginScreen = lazyPart(async () => (await import('./views/login-screen')).LoginScreen)
const PasswordResetScreen = lazyPart(async () => (await import('./views/password-reset-screen')).PasswordResetScreen)
const SignedInScreen = lazyPart(async () => (await import('./views/signed-in-screen')).SignedInScreen)
const SignupScreen = lazyPart(async () => (await import('./views/signup-screen')).SignupScreen)

/** Who uses the page: signing in and out, and what a session needs while it lasts. */
export const account = defineFeature({
  name: 'account',
  events: {
    ...sessionCheck.events,
    ...login.events,
    ...forgetting.events,
    ...providers.events,
    ...screens.events,
    ...usedClients.events,
  },
  // These events are not there from the start as those above are, because they arrive with their
  // own import.
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: {
    ...defineSubscriptions({
      'current-account': () => at('currentAccount'),
      'continue-at': () => at('continueAt'),
      'session-state': () => at('sessionState'),
      'start-params': () => (subscribe) => subscribe('session-state').startQueryParams ?? {},
    }),
    ...consent.subscriptions,
    ...providers.subscriptions,
    ...settings.subscriptions,
  },
  effects: defineEffects({
    clientStorage: ({ components: { storage } }, change) => {
      // 'clear' is the only value told apart. Any other moves on to session storage, so a new kind
      // of change needs its own case before that line.
      if (change === 'clear') return storage.clear()
      storage.useSessionStorage()
      rememberSharedBrowser()
    },
  }),
  enterTopic: {
    ...screens.enterTopic,
    'session/oauth': providers.enterSignedIn,
    'oauth-idp/authorize': consent.enterConsent,
  },
  screens: {
    login: LoginScreen,
    signup: SignupScreen,
    'password-reset': PasswordResetScreen,
    'session/oauth': SignedInScreen,
    'oauth-idp/authorize': ConsentScreen,
  },
  modals: { reauthenticate: () => <ReauthenticateDialog /> },
  settingsPages: settings.settingsPages,
  sensitiveEvents: {
    'check-session': true,
    'repeat-request': true,
    'session-probe-succeeded': true,
    'reauth-succeeded': true,
    'login-succeeded': true,
    'signup-succeeded': true,
    'email-confirmed': true,
    'confirm-email': true,
    'captcha-answered': true,
    'reauth-result': true,
    'two-factor-started': true,
  },
  draftLoaded: { 'time-zone': { for: 'all', event: event('note-time-zone') } },
  pathWatchers: {
    'time-zone': { paths: [at('ui', 'syncMirror', 'inFlightSince')], event: event('note-time-zone') },
    wanted: { paths: [at('continueAt')], event: event('keep-wanted') },
    'session-end': { paths: [at('deskData', 'signIn', 'expiresAt')], event: event('watch-session-end', {}) },
  },
  // None of the three calls is awaited, so a step added after them can't count on anything that
  // they finish later.
  start: (system) => {
    screens.kept.resume(system)
    screens.rememberAddress(system)
    proposeShortSession(system)
  },
  beforeEvent: forgetting.saveTyped,
})

import { defineEffects, defineFeature, defineSubscriptions } from '#page/core'
import * as confirmEmail from './confirm-email'
import * as login from './login'
import * as logout from './logout'
import * as passwordReset from './password-reset'
import * as reauthentication from './reauthentication'
import * as screens from './screens'
import * as sessionCheck from './session-check'
import * as settings from './settings'
import * as signup from './signup'
import { LoginScreen } from './views/login-screen'
import { PasswordResetScreen } from './views/password-reset-screen'
import { ReauthenticateDialog } from './views/reauthenticate-dialog'
import { SignupScreen } from './views/signup-screen'

export { guestSignInEffects, signInEffects } from './sign-in'
export type { AfterSignIn } from './types'
export { SessionPage } from './views/session-page'
export { TopicLink, textLink } from './views/topic-link'

/** Who uses the page: signing in and out, and what a session needs while it lasts. */
export const account = defineFeature({
  name: 'account',
  events: {
    ...sessionCheck.events,
    ...login.events,
    ...signup.events,
    ...logout.events,
    ...confirmEmail.events,
    ...passwordReset.events,
    ...reauthentication.events,
    ...screens.events,
    ...settings.events,
  },
  subscriptions: {
    ...defineSubscriptions({
      'current-account': () => ['currentAccount'],
      'continue-at': () => ['continueAt'],
      'feature-enabled?': (feature) => (subscribe) => subscribe('current-account')?.features.has(feature) ?? false,
    }),
    ...settings.subscriptions,
  },
  effects: defineEffects({
    clientStorage: ({ components: { storage } }, change) =>
      change === 'session' ? storage.useSessionStorage() : storage.clear(),
  }),
  enterTopic: screens.enterTopic,
  screens: {
    login: LoginScreen,
    signup: SignupScreen,
    'password-reset': PasswordResetScreen,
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
  },
  start: screens.rememberAddress,
})

/*
 * Merges the event handlers of eight account modules into one map. Where two modules define the
 * same event name, the one spread later silently replaces the earlier, so names must stay distinct
 * across them.
 */
import { events as confirmEmailEvents } from './confirm-email'
import { events as logoutEvents } from './logout'
import { events as passwordResetEvents } from './password-reset'
import { events as reauthenticationEvents } from './reauthentication'
import { events as sessionEndEvents } from './session-end'
import { events as settingsEvents } from './settings/events'
import { events as signupEvents } from './signup'
import { events as twoFactorEvents } from './two-factor'

export const events = {
  ...confirmEmailEvents,
  ...logoutEvents,
  ...passwordResetEvents,
  ...reauthenticationEvents,
  ...sessionEndEvents,
  ...settingsEvents,
  ...signupEvents,
  ...twoFactorEvents,
}

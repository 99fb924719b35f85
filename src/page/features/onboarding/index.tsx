/*
 * Registers the welcome flow with the page core: one subscription, what runs on entering the
 * topic, its screen and two dashboard sections. The state at `ui.welcome` reaches the views
 * through `welcome-state`.
 */
import { at, defineFeature, defineSubscriptions } from '#page/core'
import { lazyPart } from '#page/kit'
import { enterWelcome } from './entering'

/**
 * Imported inside a function, as the events below are, so these modules load on demand and not
 * with the registration.
 */
const WelcomeScreen = lazyPart(async () => (await import('./views/welcome-screen')).WelcomeScreen)
const GuestAccessCard = lazyPart(async () => (await import('./views/guest-access-card')).GuestAccessCard)
const ConfirmReminder = lazyPart(async () => (await import('./views/confirm-reminder')).ConfirmReminder)

/** The first minutes of a new account: a few questions, none of which has to be answered. */
export const onboarding = defineFeature({
  name: 'onboarding',
  laterEvents: async () => (await import('./events')).events,
  subscriptions: defineSubscriptions({
    'welcome-state': () => at('ui', 'welcome'),
  }),
  enterTopic: { welcome: enterWelcome },
  screens: { welcome: WelcomeScreen },
  dashboardSections: {
    guest: { order: 10, view: GuestAccessCard },
    'confirm-email': { order: 20, view: ConfirmReminder },
  },
})

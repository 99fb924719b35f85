import { nextStep } from '#domain/onboarding'
import { at, defineFeature, defineSubscriptions } from '#page/core'
import { lazyPart } from '#page/kit'
import { answersOf, enterWelcome } from './entering'
import { welcomeWorkflows } from './questions'

const WelcomeScreen = lazyPart(async () => (await import('./views/welcome-screen')).WelcomeScreen)
const GuestAccessCard = lazyPart(async () => (await import('./views/guest-access-card')).GuestAccessCard)
const ConfirmReminder = lazyPart(async () => (await import('./views/confirm-reminder')).ConfirmReminder)

/** The first minutes of a new account: a few questions, none of which has to be answered. */
export const onboarding = defineFeature({
  name: 'onboarding',
  laterEvents: async () => (await import('./events')).events,
  subscriptions: defineSubscriptions({
    // Whoever comes back after the last answer isn't asked again.
    'welcome-step': () => (subscribe) => {
      const { step = 'confirm' } = subscribe('welcome-state') ?? {}
      return step === 'question' && !subscribe('welcome-question') ? 'start' : step
    },
    'welcome-state': () => at('ui', 'welcome'),
    'welcome-question': () => (subscribe) => {
      const next = nextStep(
        welcomeWorkflows[subscribe('app-id')],
        subscribe('welcome-state')?.tried ?? answersOf(subscribe('current-account')),
      )
      return 'question' in next ? next : undefined
    },
  }),
  enterTopic: { welcome: enterWelcome },
  screens: { welcome: WelcomeScreen },
  dashboardSections: {
    guest: { order: 10, view: GuestAccessCard },
    'confirm-email': { order: 20, view: ConfirmReminder },
  },
})

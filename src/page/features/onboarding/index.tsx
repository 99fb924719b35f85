import { defineFeature, defineSubscriptions, view } from '#page/core'
import { enterWelcome, events } from './events'
import type { WelcomeStep } from './types'
import { ConfirmReminder } from './views/confirm-reminder'
import { ConfirmationStep } from './views/confirmation-step'
import { GuestAccessCard } from './views/guest-access-card'
import { InviteStep } from './views/invite-step'
import { NameStep } from './views/name-step'
import { StartStep } from './views/start-step'

const steps = { name: NameStep, confirm: ConfirmationStep, start: StartStep, invite: InviteStep } satisfies Record<
  WelcomeStep,
  unknown
>

const WelcomeScreen = view('editor.components.welcome/view', (_props, { subscribe }) => {
  const Step = steps[subscribe('welcome-step')]
  return <Step />
})

/** The first minutes of a new account: a few questions, none of which has to be answered. */
export const onboarding = defineFeature({
  name: 'onboarding',
  events,
  subscriptions: defineSubscriptions({
    'welcome-step': () => (subscribe) => subscribe('welcome-state')?.step ?? 'confirm',
    'welcome-state': () => ['ui', 'welcome'],
  }),
  enterTopic: { welcome: enterWelcome },
  screens: { welcome: WelcomeScreen },
  dashboardSections: { guest: GuestAccessCard, 'confirm-email': ConfirmReminder },
})

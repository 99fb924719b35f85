/*
 * Picks the view for the current welcome step and renders it. The step itself is worked out by
 * `welcomeStep` from subscriptions.
 */
import { view } from '#page/core'
import type { WelcomeStep } from '../types'
import { welcomeStep } from '../where'
import { ConfirmationStep } from './confirmation-step'
import { InviteStep } from './invite-step'
import { NameStep } from './name-step'
import { Preview } from './preview'
import { QuestionStep } from './question-step'
import { StartStep } from './start-step'

/**
 * `satisfies` makes a step without a view a type error, so a new `WelcomeStep` needs an entry
 * here.
 */
const steps = {
  name: NameStep,
  confirm: ConfirmationStep,
  question: QuestionStep,
  start: StartStep,
  invite: InviteStep,
  preview: Preview,
} satisfies Record<WelcomeStep, unknown>

export const WelcomeScreen = view('onboarding/welcome-screen', (_props, { subscribe }) => {
  const Step = steps[welcomeStep(subscribe)]
  return <Step />
})

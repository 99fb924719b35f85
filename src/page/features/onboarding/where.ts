import { nextStep } from '#domain/onboarding'
import { type AppEvent, event, type Subscribe } from '#page/core'
import { answersOf } from './entering'
import { type WelcomeQuestion, welcomeWorkflows } from './questions'
import type { WelcomeStep } from './types'

/** The next question without an answer. */
export function welcomeQuestion(subscribe: Subscribe): { id: string; question: WelcomeQuestion } | undefined {
  const answers = subscribe('welcome-state')?.tried ?? answersOf(subscribe('current-account'))
  const next = nextStep(welcomeWorkflows[subscribe('app-id')], answers)
  return 'question' in next ? next : undefined
}

/** Whoever comes back after the last answer isn't asked again. */
export function welcomeStep(subscribe: Subscribe): WelcomeStep {
  const { step = 'confirm', tried } = subscribe('welcome-state') ?? {}
  if (step !== 'question' || welcomeQuestion(subscribe)) return step
  return tried ? 'preview' : 'start'
}

/** Beside the first page, so that nobody is left alone with it. */
export const firstGuide: AppEvent = event('start-skill', { id: 'learn-how-to-learn' })

/** Whoever came to read has no page yet on which a guide could point at something. */
export const filmForReaders: AppEvent = event('start-skill', { id: 'intro-to-comments', recommended: true })

import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Refused } from '#page/sync'
import type { CreateScriptAnswer } from '#protocol'

/** In their order; inviting is one way to begin. */
export const welcomeSteps = ['confirm', 'name', 'question', 'start'] as const

/** `preview`: where the questions have led somebody who only tried them. */
export type WelcomeStep = (typeof welcomeSteps)[number] | 'invite' | 'preview'

declare module '#page/core' {
  interface UiState {
    /** `tried`: the answers of somebody who only looks where the questions lead. Nothing of that is kept. */
    welcome?: { step: WelcomeStep; tried?: Readonly<Record<string, unknown>> }
  }
  interface Forms {
    welcome: {
      name: string
      password: string
      /** What is wrong with the name and the password. */
      errors: readonly string[]
      error: string
      emails: readonly string[]
      /** By the address's place. */
      emailErrors: Readonly<Record<number, string>>
      busy: boolean
    }
  }
  interface Subscriptions {
    'welcome-state': () => UiState['welcome']
  }
  interface Events {
    'try-welcome-questions': NoParams
    'next-onboarding-step': NoParams
    'show-onboarding-step': { step: WelcomeStep }
    'answer-welcome-question': { id: string; value: string }
    'submit-account-setup': NoParams
    'account-set-up': NoParams
    'account-not-set-up': Refused
    /** Somebody confirmed the address in another window, or says so. */
    'check-confirmation': NoParams
    'confirmation-checked': NoParams
    'resend-confirmation': NoParams
    /** The address is somebody else's. */
    'leave-confirmation': NoParams
    'confirmation-resent': NoParams
    'welcome-failed': Refused
    /** The questions are over; without a topic it goes on to the desk. */
    'finish-onboarding': { toDesk?: boolean }
    'invite-and-start': NoParams
    'shared-script-created': { emails: readonly string[]; response?: CreateScriptAnswer }
    'open-first-script': { draftId: Id }
  }
}

import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync/types'
import type { CreateScriptAnswer } from '#protocol'

/** In their order; inviting is one way to begin. */
export const welcomeSteps = ['name', 'confirm', 'start'] as const

export type WelcomeStep = (typeof welcomeSteps)[number] | 'invite'

declare module '#page/core' {
  interface UiState {
    welcome?: { step: WelcomeStep }
  }
  interface Forms {
    welcome: {
      name: string
      /** Typed on signing up: the name can be changed without asking for it again. */
      password: string
      error: string
      emails: readonly string[]
      /** By the address's place. */
      emailErrors: Readonly<Record<number, string>>
      busy: boolean
    }
  }
  interface Subscriptions {
    'welcome-state': () => UiState['welcome']
    'welcome-step': () => WelcomeStep
  }
  interface Events {
    'next-onboarding-step': NoParams
    'show-onboarding-step': { step: WelcomeStep }
    'save-welcome-name': NoParams
    'welcome-unlocked': { name: string } & Answered<{ token: string; csrfToken: string }>
    'welcome-failed': Refused
    /** The questions are over; without a topic it goes on to the desk. */
    'finish-onboarding': { toDesk?: boolean }
    'invite-and-start': NoParams
    'shared-script-created': { emails: readonly string[]; response?: CreateScriptAnswer }
    'open-first-script': { draftId: Id }
  }
}

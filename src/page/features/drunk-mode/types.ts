import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

/** What somebody tried who may only write on: take something away, or go back. */
export type RefusedKind = 'deleted' | 'moved'

export interface DrunkMode {
  /** The last ones, oldest first: characters, and "Enter". */
  keystrokes: readonly string[]
  refusal?: RefusedKind
  /** An encouragement is on show. */
  message: boolean
  backdrop: boolean
  /** Counts what came on show; an older one doesn't take a newer one away. */
  shown: number
  /** Where the writing began. */
  start?: { paragraphId: Id; offset: number }
}

declare module '#page/core' {
  interface UiState {
    drunkMode?: DrunkMode
  }
  interface Subscriptions {
    'drunk-mode': () => DrunkMode | undefined
  }
  interface Events {
    /** From now on there is only one way: forwards. */
    'start-drunk-mode': NoParams
    /** With `review` what was written meanwhile is selected, to be read again. */
    'exit-drunk-mode': { review?: boolean }
    /** Another document is open. */
    'forget-drunk-mode': NoParams
    'drunk-mode-key-refused': { kind?: RefusedKind }
    'drunk-mode-keystroke': { key: string }
    'hide-drunk-message': { shown: number }
    'drunk-mode-overlay-click': NoParams
  }
}

import type { Id, Time } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Refused } from '#page/sync'
import type { WritingMonth } from '#protocol'

/** A run towards a number of words or of seconds. It belongs to the window, whatever is written in. */
export interface Sprint {
  /** Of this run or of what is left of it after a break; a delayed event of an earlier one does nothing. */
  run: Id
  startedAt: Time
  /** Still to write, out of `target`, in a draft that had `wordsBefore`. */
  words?: number
  target?: number
  wordsBefore?: number
  draftId?: Id
  /** Still to go when it started or went on. */
  seconds?: number
  /** What was chosen. */
  length?: number
  break?: { since: Time; until?: Time }
}

declare module '#page/core' {
  interface UiValues {
    'writing-month-document': Id
  }
  interface Modals {
    achievements: undefined
  }
  interface UiState {
    focusMode?: boolean
    sprint?: Sprint
  }
  interface Events {
    /** Without parameters the other way round. */
    'set-focus-mode': { on?: boolean; off?: true }
    'resume-focus-mode': NoParams
    /** Without a length the last one. `remember` keeps it for the account. */
    'start-sprint': { words?: number; seconds?: number; remember?: true }
    'stop-sprint': NoParams
    'check-sprint-words': { run: Id }
    'end-sprint': { run: Id }
    'keep-sprint': NoParams
    'resume-sprint': { sprint: Sprint }
    'leave-out-words': { words: number }
    /** Another document is open: its words are none of the sprint's, those written so far are. */
    'take-sprint-along': NoParams
    'take-a-break': NoParams
    'start-break': { seconds: number }
    'continue-writing': NoParams
    'choose-writing-month-document': NoParams
    /** Its words count from now on. Without an id it is the one that was chosen in a question. */
    'mark-writing-month-document': { scriptId?: Id }
    'writing-month-marked': NoParams
    'writing-month-not-marked': Refused
    'create-writing-month-document': NoParams
    'mark-new-month-document': NoParams
  }
  interface Subscriptions {
    'focus-mode': () => boolean | undefined
    'focus-mode?': () => boolean
    sprint: () => Sprint | undefined
    'writing-month': () => WritingMonth | undefined
  }
}

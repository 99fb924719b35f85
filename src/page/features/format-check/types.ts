import type { FormatFixId, FormatIssue } from '#domain/format-check'
import type { NoParams } from '#page/core'

export interface FormatCheckState {
  issues: readonly FormatIssue[]
  /** The one that is shown. */
  current?: FormatIssue
  /** To be shown after the next look at the script, if it is still there. */
  preferred?: FormatIssue
  /** A fix was made, and the script hasn't been looked at since. */
  fixing: boolean
  active: boolean
}

declare module '#page/core' {
  interface UiState {
    formatCheckState?: FormatCheckState
  }
  interface Subscriptions {
    'format-check-state': () => FormatCheckState | undefined
  }
  interface Events {
    'toggle-format-check': { open?: boolean; close?: boolean }
    'deactivate-format-check': NoParams
    'next-format-issue': { backwards?: boolean }
    /** Without an id the first fix that the issue has. */
    'format-check-apply-fix': { fixId?: FormatFixId }
    /** Looks for issues again and goes on with the nearest one that is left. */
    'format-check-refresh': NoParams
    'format-check-focus-issue': NoParams
  }
}

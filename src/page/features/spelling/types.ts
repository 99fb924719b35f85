import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

export type SpellingRange = readonly [start: number, end: number]

export interface Misspelling {
  paragraphId: Id
  start: number
  end: number
  word: string
}

export interface SpellingState {
  /** Of the machine's own checker; without any there is none. */
  languages?: readonly string[]
  /** Paragraphs that wait for their result. */
  pending: ReadonlySet<Id>
  /** Paragraphs checked so far, and how many of them seem to be in another language. */
  checked: number
  mostlyMisspelled: number
  /** Only paragraphs with mistakes have an entry. */
  results: Readonly<Record<Id, readonly SpellingRange[]>>
  /** The word that was asked about last, and what it may have meant. */
  suggestions?: { word: string; list: readonly string[] } | undefined
  /** Where suggestions lie open beside a word. */
  popover?: (Misspelling & { rect: { x: number; y: number } }) | undefined
  /** The walk through all mistakes. */
  mode?: { running: boolean; index: number } | undefined
}

declare module '#page/core' {
  interface UiState {
    spellingState?: SpellingState
  }
  interface UiValues {
    'spellcheck-retry-language': string
  }
  interface Modals {
    'spellcheck-too-many-errors': undefined
  }
  interface Subscriptions {
    'spelling-state': () => SpellingState | undefined
    /** In the order of the script. */
    'spelling-mistakes': () => readonly Misspelling[]
  }
  interface Events {
    /** Sends paragraphs to the checker; all of the script without ids. */
    'check-spelling': { ids?: readonly Id[] }
    'spelling-results': { mostlyMisspelled: number; ranges: Readonly<Record<Id, readonly SpellingRange[]>> }
    'spelling-suggestions': { word: string; suggestions: readonly string[] }
    'spellcheck-languages': { languages: readonly string[] }
    'too-many-spelling-errors': NoParams
    'toggle-spellcheck': { on?: boolean }
    'retry-spellcheck': { language: string }
    'spelling-popover-open': Misspelling & { rect: { x: number; y: number } }
    'close-spelling-popover': NoParams
    'replace-misspelling': { mistake: Misspelling; suggestion: string }
    'learn-spelling': { word: string }
    /** Starts the walk through all mistakes; without `force` it ends. */
    'spellcheck-mode': { force?: boolean }
    'go-to-spelling-mistake': { index: number }
    'apply-spelling-choice': { index?: number; learn?: boolean }
    'continue-spellcheck': NoParams
    'spellcheck-input-blurred': NoParams
  }
  interface Effects {
    /** What the desktop program asks of the machine's own checker. */
    speller: readonly SpellerRequest[]
  }
}

export type SpellerRequest =
  | readonly ['check', { items: readonly { id: Id; text: string }[] }]
  | readonly ['suggest', { word: string }]
  | readonly ['learn', { word: string }]
  | readonly ['set-language', { language: string }]
  | readonly ['languages', NoParams]

import type { Id } from '#domain/ids'
import type { SpellingLanguage } from '#domain/spelling'
import type { NoParams } from '#page/core'
import type { SpellerAnswer, SpellerMessage, SpellingRange } from '#protocol/speller'

export interface Misspelling {
  paragraphId: Id
  field: string
  start: number
  end: number
  word: string
}

export interface SpellingState {
  /** Texts that wait for their result, by `textPlace`. */
  pending: ReadonlySet<string>
  /** Texts checked so far, and how many of them seem to be in another language. */
  checked: number
  mostlyMisspelled: number
  /** The script seems to be in another language. Nothing more is checked until somebody has chosen one. */
  foreign?: boolean
  /** Its worker or its dictionary didn't come. */
  unavailable?: true
  /** Only texts with mistakes have an entry. */
  results: Readonly<Record<string, readonly SpellingRange[]>>
  /** The word at whose end the caret stands: nobody knows yet what it will be. */
  unfinished?: { paragraphId: Id; field: string; offset: number }
  /** The word that was asked about last, and what it may have meant. */
  suggestions?: { word: string; list: readonly string[] }
  /** Where suggestions lie open beside a word. */
  popover?: Misspelling & { rect: { x: number; y: number } }
  /** The walk through all mistakes. */
  mode?: { running: boolean; index: number }
}

type Answer<K extends SpellerAnswer[0]> = Extract<SpellerAnswer, readonly [K, unknown]>[1]

declare module '#page/core' {
  interface UiState {
    spellingState?: SpellingState
  }
  interface UiValues {
    'spellcheck-retry-language': SpellingLanguage
  }
  interface Modals {
    'spellcheck-too-many-errors': undefined
  }
  interface Subscriptions {
    'spelling-state': () => SpellingState | undefined
    /** In the order of the script. */
    'spelling-mistakes': () => readonly Misspelling[]
    /** The writer's own, for all scripts. */
    'default-spelling-language': () => SpellingLanguage
    /** Of the open script, where it has one of its own. */
    'spelling-language': () => SpellingLanguage
  }
  interface Events {
    /** Sends paragraphs to the checker; all of a script that was just opened without ids. */
    'check-spelling': { ids?: readonly Id[] }
    /** A script that is just opening is looked at once it has been on screen for a while. */
    'check-spelling-later': NoParams
    'spelling-results': Answer<'spelling-results'>
    'spelling-suggestions': Answer<'spelling-suggestions'>
    'spelling-unavailable': Answer<'spelling-unavailable'>
    /** The caret has left the word that it was writing. */
    'finish-spelled-word': NoParams
    'too-many-spelling-errors': NoParams
    'toggle-spellcheck': { on?: boolean }
    /** For all scripts that have none of their own. */
    'set-spellcheck-language': { language: SpellingLanguage }
    'set-script-language': { language: SpellingLanguage }
    /** Checks the open script once more, in another language. */
    'retry-spellcheck': { language: SpellingLanguage }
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
    /** What the worker that knows how words are written is told and asked. */
    speller: readonly SpellerMessage[]
  }
}

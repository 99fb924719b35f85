import type { SpellingLanguage } from '#domain/spelling'
import type { Id } from './terms'

export type SpellingRange = readonly [start: number, end: number]

export interface SpelledText {
  id: Id
  text: string
  /** The name of a character or a place: its words are right everywhere. */
  isName?: boolean
}

/** What a page tells and asks the worker that knows how words are written. */
export interface SpellerMessages {
  /** Texts that are checked and remembered. The first ones of another document take the place of all others. */
  check: { texts: readonly SpelledText[]; fresh: boolean }
  suggest: { word: string }
  /** All words that the writer has taught, and the language; what was checked is looked at again. */
  know: { words: readonly string[]; language: SpellingLanguage }
}

export type SpellerMessage = {
  [K in keyof SpellerMessages]: readonly [kind: K, params: SpellerMessages[K]]
}[keyof SpellerMessages]

/** Its answers are events of the page. */
export type SpellerAnswer =
  | readonly [
      'spelling-results',
      {
        /** How many of the texts seem to be in another language. */
        mostlyMisspelled: number
        ranges: Readonly<Record<Id, readonly SpellingRange[]>>
      },
    ]
  | readonly ['spelling-suggestions', { word: string; suggestions: readonly string[] }]
  | readonly ['spelling-unavailable', { message: string }]

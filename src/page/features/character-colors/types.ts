import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

declare module '#page/core' {
  interface Modals {
    'highlight-characters': undefined
  }
  interface Subscriptions {
    /** Whose lines have a colour in the open script, by the names in their cues in lower case. */
    'highlighted-characters': () => ReadonlySet<string>
    'character-element-ids': () => readonly Id[] | undefined
    /** The colours that characters have as elements of the story, by the same names. */
    'character-colors': () => ReadonlyMap<string, string>
    /** Behind a text that somebody says whose lines have a colour. */
    'speech-color': (paragraphId: Id, field?: string) => string | undefined
  }
  interface Events {
    'toggle-character-highlight': { name: string }
    'unselect-all-highlighted-characters': NoParams
    /** Whoever gets a colour becomes an element of the story. */
    'set-character-color': { name: string; color: string }
  }
}

import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import type { Citation, CitationStyle, SourceFacts } from '#domain/notes'
import type { NoParams } from '#page/core'

/** Where a source is to be cited: in the text, in a footnote or in a note. */
export interface CitingPlace {
  paragraphId: Id
  orderPath: OrderPath
  offset: number
}

declare module '#page/core' {
  interface UiState {
    /** In place of the document, beside the note in the middle. */
    besideNote?: Id
  }
  interface Modals {
    /** A new one that was missed while citing is cited next. */
    source: { sourceId?: Id; cite?: CitingPlace }
    cite: CitingPlace & { sourceId?: Id }
  }
  interface Subscriptions {
    'source-ids': () => readonly Id[]
    'beside-note-id': () => Id | undefined
  }
  interface Events {
    'save-source': { sourceId?: Id; title: string; facts: SourceFacts; cite?: CitingPlace }
    'choose-citation-style': { style: CitationStyle }
    /** Beside the note that is worked on; elsewhere as any other note. Without an id the document comes back. */
    'open-source': { sourceId?: Id }
    /** Asks which source, at the caret. */
    'ask-for-source': NoParams
    'cite-source': { place: CitingPlace; citation: Citation; words: string }
    /** What is selected in a note goes into the one that is worked on, with where it comes from. */
    'extract-quotation': NoParams
    'send-citation-to-note': { citationId: Id; noteId: Id }
    /** A quotation's words come into the text, and a footnote says whose they are. */
    'drop-citation-at': { citationId: Id; paragraphId: Id; offset: number }
  }
}

import type { Id } from '#domain/ids'
import type { NotePlace, NoteReferences, NoteRow, NoteStep } from '#domain/notes'
import type { NoParams } from '#page/core'

/** The list beside the page: what is looked for, and the note that keys would open. */
export interface NoteList {
  query: string
  activeId?: Id
}

declare module '#page/core' {
  interface UiState {
    /** The note that stands beside the text. */
    openNote?: Id
    noteList?: NoteList
    noteReferences?: NoteReferences
  }
  interface Subscriptions {
    'note-ids': () => readonly Id[]
    /** The note that was written about a beat or a paragraph. */
    'note-about': (paragraphId: Id) => Id | undefined
    'open-note-id': () => Id | undefined
    /** Its own title, else that of what it was written about. */
    'note-title': (noteId: Id) => string
    /** The note that it stands in. */
    'note-owner': (noteId: Id) => Id | undefined
    /** Notes and beats that can be named elsewhere. */
    containers: () => readonly { id: Id; name: string; kind: 'note' | 'beat' }[]
    'note-list': () => NoteList | undefined
    /** The notes that the list shows: as a tree, or those that are found. */
    'note-rows': () => readonly NoteRow[]
    'all-note-references': () => NoteReferences | undefined
    /** What points to a note. */
    'note-references': (noteId: Id) => readonly Id[]
    /** What the paragraph says that refers to a note. */
    'reference-text': (paragraphId: Id) => string
  }
  interface Events {
    /** Beside the text, with the caret in its text or title. Without an id the open one closes. */
    'open-note': { noteId?: Id; beatId?: Id; field?: 'title' | 'content'; keepKeyboard?: boolean }
    /** By hand: a readme has been read then, and doesn't open with the document any more. */
    'close-note': NoParams
    /** Somebody else has deleted the open one. What is still being typed there must not go into the script. */
    'note-taken-away': NoParams
    /** Into the text of the open note; one without any gets a line. */
    'write-in-note': NoParams
    'add-note': { title?: string; afterId?: Id; parentId?: Id; cardId?: Id }
    /** What is selected becomes a note, or a beat of the inbox; its words stay where they are and lead there. */
    'turn-into-note': { asBeat?: boolean }
    'move-note': { noteId: Id } & ({ place: NotePlace } | { step: NoteStep })
    'delete-note': { noteId: Id }
    /** Shows the list, ready to look for a note. */
    'find-note': NoParams
    'filter-notes': { query: string }
    'step-in-notes': { by: 1 | -1 }
    'open-active-note': NoParams
    /** Called what was looked for. */
    'create-named-note': NoParams
    /** To a paragraph wherever it stands: in the script, on the board or in a note. */
    'go-to-reference': { paragraphId: Id }
    'open-readme': NoParams
    'count-note-references': NoParams
  }
}

declare module '../commands' {
  interface CommandContexts {
    'note-open': true
    'notes-list-open': true
  }
}

import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from '#domain/layout'
import type { BeatPlace, Board, Direction } from '#domain/outline'
import type { NoParams } from '#page/core'
import type { Statuses } from '#protocol'

/** What stands in the middle of the document screen. Writers find "research", the notes, under "Develop". */
export type WorkspaceView = 'script' | 'research' | 'board' | 'treatment'

/** What the board brings forward: beats of somebody, key beats, beats that refer to an element of the story. */
export interface BoardFilter {
  which?: 'mine' | 'key'
  elementId?: Id
  text?: string
}

declare module '#page/core' {
  interface UiState {
    /** The beat that the panel tells about. */
    selectedBeat?: Id
    boardFilter?: BoardFilter
  }
  interface UiValues {
    'workspace-view': WorkspaceView
  }
  interface Subscriptions {
    'workspace-view': () => WorkspaceView
    /** The beat of every paragraph that lies in one. */
    'told-beats': () => readonly Id[] | undefined
    'script-parts': () => DocumentAnalysis['nodes'] | undefined
    'first-parts': () => readonly Id[] | undefined
    /** The beats of the script in its order. */
    'beats-in-script': () => readonly Id[]
    /** The copy that is open doesn't tell what it says. */
    'beat-hidden?': (beatId: Id) => boolean
    board: () => Board
    /** In the order of the outline: those of the inbox first. */
    'beat-ids': () => readonly Id[]
    'selected-beat': () => Id | undefined
    'focused-beat-id': () => Id | undefined
    /** The beat that begins at a paragraph. */
    'paragraph-beat': (paragraphId: Id) => Id | undefined
    /** What it says of its act. */
    'beat-act': (beatId: Id, field: 'act' | 'actId') => string | undefined
    'act-names': () => Document['actNames']
    'beat-status': (beatId: Id) => string | undefined
    /** Those of its storylines, else of its notes, else of its characters. */
    'beat-colors': (beatId: Id) => readonly string[]
    /** Of prose: how deep its heading stands, from 0. */
    'beat-level': (beatId: Id) => number
    'beat-scenes': (beatId: Id) => readonly Id[]
    /** "Scenes 3–5" */
    'beat-scenes-label': (beatId: Id) => string | undefined
    /** Somebody writes on its card. */
    'beat-open?': (beatId: Id) => boolean
    'beat-references': (beatId: Id) => Readonly<Record<Id, true>> | undefined
    /** Scenes that it had lie there. */
    'beat-in-stash?': (beatId: Id) => boolean
    /** Scenes that the script tells before its first beat. */
    'scenes-before-beats': () => readonly Id[]
    /** Those of the project that the script belongs to. */
    'project-statuses': () => Statuses | undefined
    'board-filter': () => BoardFilter | undefined
    /** Whether the board's filter leaves a beat in front. */
    'beat-in-front?': (beatId: Id) => boolean
  }
  interface Effects {
    /** The keyboard goes from the text of a card to the card itself. */
    focusBeatCard: Id
  }
  interface Events {
    /** The caret goes where the writer was in the text, unless `place` says that it has somewhere else to go. */
    'show-view': { view: WorkspaceView; place?: 'elsewhere' }
    'open-board-view': { kind: 'board' | 'treatment' }
    /** From the text to the board and on, or the other way round. */
    'cycle-view': { backwards?: true }
    /** The view that the draft was left in. */
    'return-to-view': NoParams
    /** Behind a beat, at the end of an act, or in the inbox; else behind the selected one. */
    'add-beat': { afterId?: Id; actId?: Id; inbox?: boolean; title?: string }
    /** It begins with the beat, or the one that somebody is at. Behind the last one, and where one begins already, it has a new beat. */
    'add-act': { beatId?: Id; title?: string }
    'rename-act': { actId: Id; name: string }
    'move-beat': { direction: Direction; beatId?: Id }
    'place-beat': { beatId: Id; place: BeatPlace }
    'delete-beat': { beatId: Id }
    /** Of prose: its heading goes deeper into the book, or up. */
    'change-beat-level': { by: 1 | -1; beatId?: Id }
    /** Of the scene that a paragraph stands in; without an id of the one with the caret. */
    'open-or-add-beat': { paragraphId?: Id }
    /** The beat loses its place, the text stays. */
    'disconnect-beat': { paragraphId?: Id; beatId?: Id }
    /** It begins behind this paragraph, or at the front; at the very end it brings a heading. */
    'drop-beat-in-script': { beatId: Id; afterId?: Id }
    /** It begins with this paragraph. */
    'drop-beat-on-paragraph': { paragraphId: Id; beatId: Id }
    /** Without an id it closes. */
    'open-beat-panel': { beatId?: Id }
    /** Where it begins in the script, or its card. */
    'go-to-beat': { beatId: Id }
    'show-beat-on-board': { beatId: Id }
    /** Shows the pages that tell it, and nothing else. */
    'focus-script-on-beat': { beatId: Id }
    /** The panel goes along with the caret, or to this beat, and opens nothing that was put away. */
    'follow-beat': { beatId?: Id }
    'set-beat-status': { beatId: Id; status: string | undefined }
    /** The account works on the beat, or no longer. */
    'assign-beat': { beatId: Id; accountId: Id }
    /** A beat refers to an element of the story or to a note, or no longer. */
    'toggle-beat-reference': { beatId: Id; targetId: Id }
    'toggle-story-elements': NoParams
    'toggle-birds-eye': NoParams
    'toggle-board-filter': NoParams
    'highlight-beats': BoardFilter
    /** From the text of a card back to the card itself. */
    'leave-beat-text': NoParams
  }
}

declare module '../commands' {
  interface CommandContexts {
    'beat-selected': true
  }
}

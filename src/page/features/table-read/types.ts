import type { Id } from '#domain/ids'
import type { SpokenLine } from '#domain/table-read'
import type { NoParams } from '#page/core'
import type { Refused } from '#page/sync'
import type { TableReadPushes, Voice } from '#protocol'
import './recording/types'
import './voices/types'

/** The sound of a paragraph, as far as it is there. */
export interface HeardLine {
  /** What it says. Once the paragraph says something else, it is made anew. */
  line?: SpokenLine
  audioId?: Id
  loaded?: true
  /** It failed once already. */
  isSecondTry?: true
}

export interface Reading {
  /** Loading: it goes on as soon as the next line can be heard. */
  status: 'stopped' | 'loading' | 'playing'
  /** One paragraph by itself. */
  isSingle?: boolean
  queue: readonly Id[]
  index: number
  heard: Readonly<Record<Id, HeardLine>>
  /** Something of it was heard. */
  begun?: true
  /** The listener wrote while it was prepared: the caret stays there. */
  keepsCaret?: true
  /** The listener knows that some lines are left out. */
  told?: true
}

declare module '#page/core' {
  interface UiState {
    tableRead?: Reading
  }
  interface Effects {
    audioPlayer: PlayerCommand
  }
  interface Events {
    /** Opens or closes the panel; without an order it changes to the other state. */
    'toggle-table-read': { open?: boolean; close?: boolean; fromSidebar?: boolean }
    /** From a paragraph on, or, `readAloud`, that one alone. */
    'start-table-read': { paragraphId?: Id; fromCursor?: boolean; readAloud?: boolean }
    /** An edit leaves a reading alone that is still loading. */
    'stop-table-read': { fromEdit?: boolean }
    'resume-table-read': NoParams
    /** Sees that the next lines are made, and plays the one whose turn it is. */
    'go-on-reading': NoParams
    /** `after`: only if that is still the clip that was heard last. */
    'play-paragraph': { next?: boolean; previous?: boolean; after?: Id }
    'skip-scene': { previous?: boolean }
    'clip-loaded': { audioId: Id }
    'clip-ended': { audioId: Id }
    'clip-failed': { audioId: Id }
    'clips-refused': Refused
    'load-clips': TableReadPushes['load-clips']
    'server-stopped-reading': TableReadPushes['server-stopped-reading']
  }
  interface Subscriptions {
    'table-read': () => Reading | undefined
    'table-read-open?': () => boolean
    'voice-library': () => readonly Voice[] | undefined
    /** Whether this paragraph is being read, and how. */
    'table-read-paragraph': (paragraphId: Id) => Reading['status'] | undefined
  }
}

export type PlayerCommand =
  | readonly ['load', { audioId: Id; url: string }]
  | readonly ['play', { audioId: Id; rate: number; paragraphId: Id; keepsCaret: boolean }]
  | readonly ['sample', { voiceId: string; url: string }]
  | readonly ['stop']

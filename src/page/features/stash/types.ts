import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import type { AppEvent, NoParams } from '#page/core'

export interface StashViewState {
  openItem?: Id
  /** The item's text stands beside the page. */
  editorOpen: boolean
  /** The place that it came from is still in the script. */
  canReturn: boolean
}

declare module '#page/core' {
  interface UiState {
    stashViewState?: StashViewState
  }
  interface Subscriptions {
    'stash-order': () => readonly Id[] | undefined
    'stash-view-state': () => StashViewState | undefined
    'open-stash-item': () => Id | undefined
  }
  interface Events {
    /** Moves what is selected into a new item. */
    'stash-selection': NoParams
    /** By what was typed when it was asked for. `goOn`: what follows. */
    'name-stash-item': { stashId: Id; goOn: AppEvent }
    /** The item that is open already closes, unless `open` says that it must be there. Without an id all close. */
    'stash-item-open': { stashId?: Id; open?: boolean; close?: boolean; keepKeyboard?: boolean }
    /** Back to where it came from. */
    'stash-return': { stashId: Id }
    'stash-unstash': { stashId: Id; orderPath?: OrderPath; afterId?: Id }
    /** An omitted scene goes only by `force`, after a question. */
    'delete-stash-item': { stashId: Id; force?: boolean }
    /** A scene goes to the stash; a line with its number stays. */
    'omit-scene': { paragraphId: Id; orderPath?: OrderPath }
    'un-omit-scene': { stashId: Id }
  }
}

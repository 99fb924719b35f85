import type { Breakdown, Category, Tagging } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

/** What the elements manager begins with: a tagging is selected there, or open. */
export interface ManagerStart {
  categoryId?: Id | undefined
  taggingId?: Id
  isOpen?: boolean
}

/** A word under which something is done: where it lies, and what it says. */
export interface SelectedWords {
  paragraphId: Id
  field: string
  start: number
  end: number
  text: string
}

declare module '#page/core' {
  interface UiState {
    breakdown?: {
      /** What the next words are, without a letter. */
      categoryId?: Id | undefined
      /** The bubble at a tagged word. */
      open?: { taggingId: Id; paragraphId: Id } | undefined
    }
  }
  interface Events {
    /** Without an order it changes to the other state. */
    'set-breakdown-mode': { open?: boolean; close?: boolean; fromSidebar?: boolean }
    'create-project-for-script': { scriptId: Id; name: string }
    /** The selected words become one of these; with nothing selected the next ones will. */
    'press-breakdown-letter': { letter: string }
    'choose-breakdown-tag': { categoryId: Id }
    /** Asks first where the category has something of this name, unless it is said what to do. */
    'tag-selection': { words: SelectedWords; categoryId: Id; answer?: 'separate' | 'merge' }
    'breakdown-selection-changed': NoParams
    'open-tagging-for-paragraph': { taggingId: Id; paragraphId: Id }
    'close-tagging-bubble': NoParams
    'rename-tagging': { taggingId: Id; name: string }
    /** Off some paragraphs, off a scene, or away. */
    'remove-tagging': { taggingId: Id; paragraphId?: Id; sceneId?: Id }
    /** Asks first when the tagging goes with it. */
    'remove-tagging-occurrence': { taggingId: Id; paragraphId: Id }
    'change-tagging-category': { taggingIds: readonly Id[]; categoryId: Id }
    /** Everything in one place. */
    'open-elements-manager': ManagerStart
    'merge-taggings': { toId: Id; fromIds: readonly Id[] }
    /** These paragraphs' words become a thing of their own. */
    'split-tagging': { taggingId: Id; paragraphIds: readonly Id[] }
    'describe-tagging': { taggingId: Id; text: string | undefined }
    'add-tagging-scene': { taggingId: Id; sceneId: Id }
    'create-scene-tagging': { sceneId: Id; name: string; categoryId: Id }
    /** What the script names, all of a scene or one of them. */
    'add-suggested-scene-taggings': { sceneId: Id; key?: string }
    'set-scene-fact': { sceneId: Id; field: 'scriptDay' | 'synopsis' | 'breakdownStatus'; value: string | undefined }
    'add-breakdown-tag': NoParams
    'edit-breakdown-tag': { categoryId: Id; changes: Partial<Omit<Category, 'id' | 'createdAt'>> }
    'set-merge-suggestions': { skip: boolean }
  }
  interface Modals {
    'breakdown-taggings': ManagerStart
  }
  interface Subscriptions {
    'chosen-breakdown-tag': () => Id | undefined
    /** The style of all tagged words. */
    'highlight-rules': () => string | undefined
    'open-tagging': () => { taggingId: Id; paragraphId: Id } | undefined
    /** All of the document, in their order. */
    taggings: () => readonly Tagging[]
    'breakdown-mode?': () => boolean
    /** The project's categories, in their order. */
    'breakdown-tags': () => readonly Category[]
    /** Those that can be chosen. */
    'offered-breakdown-tags': () => readonly Category[]
    breakdown: () => Breakdown | undefined
    'tagging-by-id': (taggingId: Id) => Tagging | undefined
    /** The scene that one is in, else the one at the top of the window. */
    'breakdown-scene': () => Id | undefined
  }
}

declare module '#page/features/commands/types' {
  interface CommandContexts {
    'breakdown-mode': true
  }
}

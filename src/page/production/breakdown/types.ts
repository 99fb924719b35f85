import type { Breakdown, Category, NamedCategories, Tagging } from '#domain/breakdown'
import type { Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { PaperLanguageId } from '#domain/reports/papers'
import type { AppEvent, NoParams } from '#page/core'
import type { ManagerView } from './manager/state'

/** What the elements manager begins with: a tagging is selected there, or open. */
export interface ManagerStart {
  categoryId?: Id
  taggingId?: Id
  isOpen?: boolean
}

/** The tagging that one looks at: in the bubble at its words, or, without a paragraph, in the inspector. */
export interface OpenTagging {
  taggingId: Id
  paragraphId?: Id
  /** Where the words were pressed. */
  offset?: number
}

/** Whether a name that its category has already means the same thing. */
export type SameName = 'separate' | 'merge'

/** Something new that a scene needs, as far as it is known. */
export interface NewSceneTagging {
  sceneId: Id
  name: string
  categoryId?: Id
}

/** A word under which something is done: where it lies, and what it says. */
export interface SelectedWords {
  paragraphId: Id
  field: string
  start: number
  end: number
  text: string
}

/** A scene as lists of scenes have it. */
export interface BreakdownScene {
  id: Id
  number: string
  /** The number belongs to it and stays, whatever is written before. */
  isNumbered: boolean
  text: string
  /** Counted from 0. */
  page: number | undefined
  status: Paragraph['breakdownStatus']
}

declare module '#page/core' {
  interface UiState {
    elementsManager?: ManagerView
    breakdown?: {
      /** What the next words are, without a letter. */
      categoryId?: Id
      open?: OpenTagging
      /** Where the caret went by itself, behind what was tagged. */
      passed?: { paragraphId: Id; offset: number }
      /** The scene that the caret was in last. */
      sceneId?: Id
    }
  }
  interface Events {
    /** Without an order it changes to the other state. */
    'set-breakdown-mode': { open?: boolean; close?: boolean; fromSidebar?: boolean }
    /** Of a script without a project: offers to make one, and goes on with what needs it. */
    'offer-project': { next: AppEvent }
    /** Asks first where the script was handed in: the project takes its place there. */
    'create-project-for-script': { scriptId: Id; name: string; next: AppEvent; confirmed?: boolean }
    /** The selected words become one of these; with nothing selected the next ones will. */
    'press-breakdown-letter': { letter: string }
    'choose-breakdown-tag': { categoryId: Id }
    /** Asks first where the category has something of this name, unless it is said what to do. */
    'tag-selection': { words: SelectedWords; categoryId: Id; answer?: SameName }
    'breakdown-selection-changed': NoParams
    'close-tagging-bubble': NoParams
    /** At the foot of the side bar; without a tagging it closes. */
    'inspect-tagging': { taggingId?: Id }
    /** Puts the caret behind its name. */
    'rename-tagging': { taggingId: Id }
    /** Off some paragraphs, off a scene, or away. */
    'remove-tagging': { taggingId: Id; paragraphId?: Id; sceneId?: Id }
    /** Asks first when the tagging goes with it. */
    'remove-tagging-occurrence': { taggingId: Id; paragraphId: Id }
    'change-tagging-category': { taggingIds: readonly Id[]; categoryId: Id }
    /** Everything in one place. */
    'open-elements-manager': ManagerStart
    'change-elements-manager': Partial<ManagerView>
    'merge-taggings': { toId: Id; fromIds: readonly Id[] }
    /** Asks into which other one; those of a paragraph's scene can be told apart. */
    'open-merge-taggings': { taggingId: Id; paragraphId?: Id }
    /** These paragraphs' words become a thing of their own. */
    'split-tagging': { taggingId: Id; paragraphIds: readonly Id[] }
    'add-tagging-scene': { taggingId: Id; sceneId: Id }
    /** Asks for its name and its category. */
    'open-create-tagging': NewSceneTagging
    'create-scene-tagging': { sceneId: Id; name: string; categoryId: Id; answer?: SameName }
    /** What the script names, all of a scene or one of them. */
    'add-suggested-scene-taggings': { sceneId: Id; key?: string }
    /** Takes away what a run of the assistant has tagged, and nothing else. */
    'undo-auto-breakdown': { runId: Id }
    'set-scene-fact': { sceneId: Id; field: 'scriptDay' | 'synopsis' | 'breakdownStatus'; value: string | undefined }
    'add-breakdown-tag': NoParams
    'edit-breakdown-tag': { categoryId: Id; changes: Partial<Omit<Category, 'id' | 'createdAt'>> }
    'set-merge-suggestions': { skip: boolean }
    'set-paper-language': { language: PaperLanguageId }
  }
  interface Modals {
    'breakdown-taggings': undefined
    'breakdown-merge': { taggingId: Id; paragraphId?: Id }
    'breakdown-create-tagging': NewSceneTagging
    /** All pictures of something. */
    'card-images': { paragraphId: Id }
  }
  interface Subscriptions {
    'chosen-breakdown-tag': () => Id | undefined
    /** The style of all tagged words, in several sheets. */
    'highlight-rules': () => readonly string[]
    'open-tagging': () => OpenTagging | undefined
    'passed-words': () => { paragraphId: Id; offset: number } | undefined
    /** All of the document, in their order. */
    taggings: () => readonly Tagging[]
    'breakdown-mode?': () => boolean
    /** The project's categories, in their order. */
    'breakdown-tags': () => readonly Category[]
    /** Those that can be chosen. */
    'offered-breakdown-tags': () => readonly Category[]
    'named-categories': () => NamedCategories
    breakdown: () => Breakdown | undefined
    'tagging-by-id': (taggingId: Id) => Tagging | undefined
    /** A run of the assistant has tagged something there. */
    'found-in-scene?': (sceneId: Id, runId: Id) => boolean
    /** The scene that one is in, else the one at the top of the window. */
    'breakdown-scene': () => Id | undefined
    /** The one that the caret was in before it left the script. */
    'scene-left': () => Id | undefined
    'breakdown-scenes': () => readonly BreakdownScene[]
  }
}

declare module '#page/features/commands' {
  interface CommandContexts {
    'breakdown-mode': true
  }
}

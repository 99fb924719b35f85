import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'

/** A line of the contents: an act or chapter, or a scene. */
export interface ContentsEntry {
  id: Id
  /** Begins a group. */
  title?: true
  /** Of a heading under another one. */
  level?: number
}

declare module '#page/core' {
  interface Subscriptions {
    'ids-of-kind': (kind: string) => readonly Id[] | undefined
    contents: () => readonly ContentsEntry[]
    /** The scene or section at the caret; before there is one, at the top of the window. */
    'contents-place': () => Id | undefined
    'scene-number-text': (sceneId: Id) => string | undefined
    /** What stands there, or the title of the beat that it waits for. */
    'heading-text': (id: Id) => string | undefined
    'section-lines': (id: Id) => number
    /** The page that a section begins on, counted from 1. */
    'section-page': (id: Id) => number
  }
  interface Events {
    /** The caret goes to the end of a heading, and the heading to the top of the window. */
    'go-to-heading': { paragraphId: Id }
    /** The headings to choose from, by their words. */
    'open-chapter-search': NoParams
  }
}

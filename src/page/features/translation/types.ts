import type { Id } from '#domain/ids'
import type { TranslationLanguage } from '#domain/translation'
import type { NoParams } from '#page/core'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Language → how far the paragraph's translation is. */
    translationStatus?: Readonly<Record<Id, 'missing' | 'done' | 'outdated'>>
  }
}
declare module '#page/core' {
  interface UiState {
    /** The script stands beside its translation into this language. */
    translation?: { on?: boolean; language?: Id }
  }
  interface Subscriptions {
    'translation-mode?': () => boolean
    /** In the order in which they were added. */
    'translation-languages': () => readonly TranslationLanguage[]
    /** Where nobody has chosen one, the first. */
    'translation-language': () => Id | undefined
    'chosen-translation-language': () => Id | undefined
    /** The scene that one translates in. */
    'translated-scene': () => Id | undefined
  }
  interface Events {
    /** Without an order it changes to the other state. */
    'open-translation-mode': { open?: boolean; close?: boolean; fromSidebar?: boolean }
    'choose-translation-language': { languageId: Id }
    'add-translation-language': NoParams
    'rename-translation-language': { languageId: Id; name: string }
    /** What was translated stays with its paragraphs, and comes back with the language. */
    'remove-translation-language': { languageId: Id }
  }
}

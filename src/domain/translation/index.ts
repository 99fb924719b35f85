import { type Document, type Paragraph, wholePlainText } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import { keyText } from '#domain/paths'

// A script beside its translations. Each stands in the paragraph that it translates, so it goes wherever that goes, and
// several people write in it like in any other text.

export interface TranslationLanguage {
  id: Id
  /** As its writers call it. */
  name: string
  addedAt: Time
}

/** What the assistant has written: out of which words, and in which. */
interface AutoTranslation {
  from: string
  to: string
}

declare module '#domain/document/types' {
  interface Document {
    translationLanguages?: Readonly<Record<Id, TranslationLanguage | undefined>>
  }
  interface Paragraph {
    translations?: Readonly<Record<Id, RichText | undefined>>
    autoTranslations?: Readonly<Record<Id, AutoTranslation | undefined>>
  }
}

/** The field of a paragraph that says the same in another language. */
export const translationField = (languageId: Id): string => keyText(['translations', languageId])
export const autoTranslationField = (languageId: Id): string => keyText(['autoTranslations', languageId])

export const translationLanguages = ({ translationLanguages = {} }: Document): TranslationLanguage[] =>
  Object.values(translationLanguages)
    .filter((language) => language !== undefined)
    .sort((a, b) => a.addedAt - b.addedAt)

/** `outdated`: the words that the assistant has translated are others now. */
export type TranslationState = 'missing' | 'outdated' | 'done'

export function translationState(paragraph: Paragraph, languageId: Id): TranslationState {
  if (!paragraph.translations?.[languageId]?.text.trim()) return 'missing'
  const auto = paragraph.autoTranslations?.[languageId]
  return auto && auto.from !== wholePlainText(paragraph) ? 'outdated' : 'done'
}

/** Whether the assistant may write there: people's own words stay. */
export function mayTranslate(paragraph: Paragraph, languageId: Id): boolean {
  const state = translationState(paragraph, languageId)
  const isOwn = paragraph.translations?.[languageId]?.text !== paragraph.autoTranslations?.[languageId]?.to
  return wholePlainText(paragraph).trim() !== '' && (state === 'missing' || (state === 'outdated' && !isOwn))
}

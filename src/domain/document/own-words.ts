/*
 * Chooses between English and French for the fixed words around a text, by the language found in
 * the document.
 */
import { languageOf } from './language'
import type { Document } from './types'

const french = {
  Act: 'Acte',
  Beats: 'Beats',
  Characters: 'Personnages',
  'deleted text': 'texte supprimé',
  Inbox: 'En attente',
  Locations: 'Lieux',
  References: 'Références',
  Scenes: 'Scènes',
  Script: 'Scénario',
  Storylines: 'Intrigues',
  Untitled: 'Sans titre',
  'Written by': 'Écrit par',
} as const

export type OwnWord = keyof typeof french

/** What paper and files say beside a text, in the language of the text. */
export function ownWords(document: Document | undefined): { language: 'en' | 'fr'; say: (word: OwnWord) => string } {
  // No document, or one in a third language such as German, gets English, whose words are the keys
  // of the table themselves.
  const language = document && languageOf(document) === 'fr' ? 'fr' : 'en'
  return { language, say: (word) => (language === 'fr' ? french[word] : word) }
}

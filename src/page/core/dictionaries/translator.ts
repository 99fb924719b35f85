import { type Edition, inWordsOf } from '#domain/document'
import { defaultTranslate } from '../system'
import type { Translate } from '../types'

export interface Dictionary {
  /** English text → its translation. */
  texts: Readonly<Record<string, string>>
  /** Key → translation, where the same English text means something else. */
  keys: Readonly<Record<string, string>>
}

/** French puts a narrow space, at which no line breaks, before some signs and inside its quotation marks. */
const withFrenchSpaces = (text: string): string =>
  text
    .replace(/ (?=[?!;»])/g, '\u202f')
    .replace(/ (?=:)/g, '\u00a0')
    .replace(/« /g, '«\u202f')
    .replaceAll("'", '’')

/** What the dictionary lacks is shown in English. */
export const translateWith =
  ({ keys, texts }: Dictionary): Translate =>
  (key, text, args) => {
    const translated = keys[key] ?? texts[text]
    return defaultTranslate(key, translated === undefined ? text : withFrenchSpaces(translated), args)
  }

/** What people wrote is filled in afterwards, so that it keeps its own words. */
export const translateFor =
  (edition: Edition, translate: Translate, language: 'en' | 'fr' = 'en'): Translate =>
  (key, text, args) =>
    defaultTranslate(key, inWordsOf(edition, translate(key, text), language), args)

/** The texts of a language in the edition's words; English ones stand in the code. The page says which it speaks. */
export async function loadTranslator(language: string | undefined, edition: Edition): Promise<Translate> {
  const isFrench = language === 'fr'
  document.documentElement.lang = isFrench ? 'fr' : 'en'
  return isFrench
    ? translateFor(edition, translateWith((await import('./fr')).fr), 'fr')
    : translateFor(edition, defaultTranslate)
}

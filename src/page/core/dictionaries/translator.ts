import { type Edition, inWordsOf } from '#domain/document'
import { defaultTranslate } from '../default-translate'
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

/** What wings brought along. */
const learned = { keys: {} as Record<string, string>, texts: {} as Record<string, string> }

/** The texts of a part that comes later, where the page speaks another language than they are written in. */
export async function learnTexts(load: () => Promise<Dictionary>): Promise<void> {
  if (document.documentElement.lang !== 'fr') return
  const { keys, texts } = await load()
  Object.assign(learned.keys, keys)
  Object.assign(learned.texts, texts)
}

/** What the dictionary lacks is shown in English. */
export const translateWith =
  ({ keys, texts }: Dictionary): Translate =>
  (key, text, args) => {
    const translated = keys[key] ?? learned.keys[key] ?? texts[text] ?? learned.texts[text]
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

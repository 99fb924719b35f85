import { type Edition, inWordsOf } from '#domain/document'
import { defaultTranslate } from '../default-translate'
import type { Translate } from '../types'

/**
 * What a folder says, in another language. One text has one translation wherever it stands, so words that several
 * folders use stand with one of them, or on a floor below. Spaces before punctuation are made narrow when they are read.
 */
export interface Dictionary {
  /** English text → its translation. */
  texts: Readonly<Record<string, string>>
  /** Key → translation, where the same English text means something else. */
  keys?: Readonly<Record<string, string>>
}

/** French puts a narrow space, at which no line breaks, before some signs and inside its quotation marks. */
const withFrenchSpaces = (text: string): string =>
  text
    .replace(/ (?=[?!;»])/g, '\u202f')
    .replace(/ (?=:)/g, '\u00a0')
    .replace(/« /g, '«\u202f')
    .replaceAll("'", '’')

/** Dictionaries that only come when they are needed. */
export type LoadTexts = () => Promise<readonly Dictionary[]>

const joined = (dictionaries: readonly Dictionary[]) => ({
  keys: Object.assign({}, ...dictionaries.map(({ keys }) => keys)) as Record<string, string>,
  texts: Object.assign({}, ...dictionaries.map(({ texts }) => texts)) as Record<string, string>,
})

/** What wings brought along. */
const learned = joined([])

/** The texts of a part that comes later, where the page speaks another language than they are written in. */
export async function learnTexts(load: LoadTexts): Promise<void> {
  if (document.documentElement.lang !== 'fr') return
  const { keys, texts } = joined(await load())
  Object.assign(learned.keys, keys)
  Object.assign(learned.texts, texts)
}

/** What the dictionaries lack is shown in English. */
export function translateWith(dictionaries: readonly Dictionary[]): Translate {
  const { keys, texts } = joined(dictionaries)
  return (key, text, args) => {
    const translated = keys[key] ?? learned.keys[key] ?? texts[text] ?? learned.texts[text]
    return defaultTranslate(key, translated === undefined ? text : withFrenchSpaces(translated), args)
  }
}

/** What people wrote is filled in afterwards, so that it keeps its own words. */
export const translateFor =
  (edition: Edition, translate: Translate, language: 'en' | 'fr' = 'en'): Translate =>
  (key, text, args) =>
    defaultTranslate(key, inWordsOf(edition, translate(key, text), language), args)

/** The texts of a language in the edition's words; English ones stand in the code. The page says which it speaks. */
export async function loadTranslator(
  language: string | undefined,
  edition: Edition,
  french: LoadTexts,
): Promise<Translate> {
  const isFrench = language === 'fr'
  document.documentElement.lang = isFrench ? 'fr' : 'en'
  return isFrench ? translateFor(edition, translateWith(await french()), 'fr') : translateFor(edition, defaultTranslate)
}

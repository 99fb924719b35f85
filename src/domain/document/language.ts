import { wholePlainText } from './paragraph'
import type { Document } from './types'

/** Words that stand in nearly every sentence of a language, and in few of the others. */
const commonWords: Readonly<Record<string, string>> = {
  en: 'the and you is it of what that this with are your have not she they was',
  fr: 'le les et est vous je ne pas une des dans que qui pour ce elle avec sur',
  de: 'der die das und ist nicht ich sie ein eine mit auf wir den zu auch es',
  es: 'el los las que y es una por con para no lo se está pero muy como su',
  it: 'il che di è non una per sono gli della con ma mi si lo nel questo ho',
  pt: 'o os que não uma em é com para do da você mas ele ela isso está ao',
  nl: 'de het een en niet ik is van dat je wat maar met hij zijn voor op we',
  sv: 'och att det är inte jag som en på du han för med vi har den till',
  da: 'og at det er ikke jeg en på du han for med vi har den til af hvad',
  nb: 'og at det er ikke jeg en på du han for med vi har den til av hva',
  fi: 'ja on ei se että hän minä sinä mutta oli niin mitä kun tämä ovat',
  pl: 'i nie to się że na jest w z co do jak ale mnie tak już czy ma',
  tr: 've bir bu ne için de da ben sen değil var mi çok ama o evet daha',
}

/** Languages that their letters tell from all others here. */
const ownLetters: readonly [language: string, letters: RegExp][] = [
  ['ja', /[\p{Script=Hiragana}\p{Script=Katakana}]/gu],
  ['cmn', /\p{Script=Han}/gu],
  ['ko', /\p{Script=Hangul}/gu],
  ['ru', /\p{Script=Cyrillic}/gu],
  ['el', /\p{Script=Greek}/gu],
  ['ar', /\p{Script=Arabic}/gu],
  ['he', /\p{Script=Hebrew}/gu],
  ['hi', /\p{Script=Devanagari}/gu],
]

export const writtenLanguages: readonly string[] = [...Object.keys(commonWords), ...ownLetters.map(([each]) => each)]

/** Headings and cues are names; what people say and do is language. */
const wordless: ReadonlySet<string> = new Set(['scene', 'character', 'image'])

/**
 * The language that a script is written in, so that everybody hears it alike, whatever their browsers are set to. Of a
 * text without common words nobody can tell: it is in the `likely` one.
 */
export function languageOf({ order, paragraphs }: Document, likely = 'en', sample = 20_000): string {
  let text = ''
  for (const id of order) {
    const paragraph = paragraphs[id]!
    if (!wordless.has(paragraph.kind)) text += `${wholePlainText(paragraph)} `
    if (text.length > sample) break
  }
  const letters = text.match(/\p{L}/gu)?.length ?? 0
  // A Japanese text has more Chinese letters than its own.
  const own = ownLetters.find(([, pattern]) => (text.match(pattern)?.length ?? 0) > letters / 5)
  if (own) return own[0]
  const counts = new Map<string, number>()
  for (const word of text.toLowerCase().match(/\p{L}+/gu) ?? []) counts.set(word, (counts.get(word) ?? 0) + 1)
  const found = Object.entries(commonWords).map(([language, words]) => ({
    language,
    count: words.split(' ').reduce((sum, word) => sum + (counts.get(word) ?? 0), 0),
  }))
  return found.reduce((best, each) => (each.count > best.count ? each : best), { language: likely, count: 0 }).language
}

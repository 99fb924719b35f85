import { grouped } from '#domain/grouped'
import {
  isMostlyMisspelled,
  knownWord,
  type Misspelling,
  misspellings,
  type SpellingLanguage,
  suggestionsInOrder,
  wordsIn,
} from '#domain/spelling'
import type { Id } from '#protocol'
import type { SpelledText, SpellerAnswer, SpellerMessages } from '#protocol/speller'
import type { Dictionary } from './dictionary'

type Jobs = { [K in keyof SpellerMessages]: (params: SpellerMessages[K]) => Promise<void> }

/**
 * Remembers what the dictionary doesn't know in each text. A name or a learnt word then costs no second look: only the
 * texts that have it are told again.
 */
export function speller(
  open: (language: SpellingLanguage) => Promise<Dictionary>,
  tell: (answer: SpellerAnswer) => void,
) {
  let dictionary: Promise<Dictionary> | undefined
  let language: SpellingLanguage = 'en-US'
  const texts = new Map<Id, SpelledText>()
  const unknown = new Map<Id, readonly Misspelling[]>()
  const names = new Map<Id, readonly string[]>()
  let learnt = new Set<string>()
  let known = new Set<string>()

  /** A dictionary that didn't arrive is asked for again with the next text. */
  const opened = () =>
    (dictionary ??= open(language).catch((error: unknown) => {
      dictionary = undefined
      throw error
    }))

  const isKnown = ({ word }: Misspelling) => known.has(knownWord(word))

  /** Answers which texts have a word that has just become right or wrong. */
  function updateKnown(): Id[] {
    const before = known
    known = new Set([...learnt, ...[...names.values()].flat()])
    const isChanged = ({ word }: Misspelling) => known.has(knownWord(word)) !== before.has(knownWord(word))
    return [...unknown].flatMap(([id, wrong]) => (wrong.some(isChanged) ? id : []))
  }

  async function look(checked: readonly SpelledText[]): Promise<void> {
    const { isRight } = await opened()
    for (const { id, text, isName } of checked) {
      texts.set(id, { id, text, ...(isName && { isName }) })
      unknown.set(id, misspellings(text, isRight))
      if (isName) names.set(id, wordsIn(text))
      else names.delete(id)
    }
    const ids = new Set([...checked.map(({ id }) => id), ...updateKnown()])
    let mostlyMisspelled = 0
    const ranges: Record<Id, [number, number][]> = {}
    for (const id of ids) {
      const wrong = (unknown.get(id) ?? []).filter((each) => !isKnown(each))
      ranges[id] = wrong.map(({ start, end }) => [start, end])
      if (isMostlyMisspelled(texts.get(id)?.text ?? '', wrong.length)) mostlyMisspelled += 1
    }
    if (ids.size) tell(['spelling-results', { mostlyMisspelled, ranges }])
  }

  const jobs: Jobs = {
    async check({ texts: checked, fresh }) {
      if (fresh) for (const memory of [texts, unknown, names]) memory.clear()
      await look(checked)
    },
    async suggest({ word }) {
      const written = grouped(
        [...texts.values()].flatMap(({ text }) => wordsIn(text)),
        (each) => each,
      )
      const suggestions = suggestionsInOrder(
        word,
        (await opened()).suggest(word),
        (each) => written.get(each)?.length ?? 0,
      )
      tell(['spelling-suggestions', { word, suggestions }])
    },
    async know({ words, language: next }) {
      learnt = new Set(words.map(knownWord))
      const isOther = next !== language
      language = next
      if (isOther) dictionary = undefined
      await look(isOther ? [...texts.values()] : [])
    },
  }
  return jobs
}

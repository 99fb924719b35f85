import { Hunspell } from 'hunspell-wasm'
import startHunspell from 'hunspell-wasm/wasm/hunspell.js'
import type { SpellingLanguage } from '#domain/spelling'

export interface Dictionary {
  isRight: (word: string) => boolean
  suggest: (word: string) => readonly string[]
}

/** Words of those who write scripts, which general dictionaries lack. */
const wordsOfScripts =
  "ok aww argh 'em 'cause 'til 'bout 'round 'n backlit barstool chokehold crosshairs doorframe duffel flatscreen " +
  'intercut livestream offscreen onscreen slugline sluglines voiceover voiceovers walkie walkies wifi'

const withoutAccents = (word: string) => word.normalize('NFD').replace(/\p{M}/gu, '')

/** Cut in two, a word can leave a letter behind that is no word: "t eh". */
const hasStray = (suggestion: string) => /(?:^|[ -])[^aioyàô](?:[ -]|$)/i.test(suggestion)

/** The files of a dictionary, as Hunspell has them: the rules for endings, and the words. */
export interface DictionaryFiles {
  affixes: string
  words: string
  /** The engine's program, where it doesn't find it by itself. */
  engine?: string
}

/** Typed here, because the package leaves its options out. */
const startEngine: (options: { locateFile?: () => string }) => Promise<unknown> = startHunspell

export async function openDictionary(language: SpellingLanguage, files: DictionaryFiles): Promise<Dictionary> {
  const { affixes, words, engine } = files
  const hunspell = new Hunspell(await startEngine(engine ? { locateFile: () => engine } : {}), affixes, words)
  const isEnglish = language.startsWith('en')
  if (isEnglish) for (const word of wordsOfScripts.split(' ')) hunspell.addWord(word)
  const known = new Map<string, boolean>()
  const check = (word: string) => {
    const plain = word.replaceAll('’', "'")
    // English takes the accents of "café" and "naïve" or leaves them.
    return hunspell.testSpelling(plain) || (isEnglish && hunspell.testSpelling(withoutAccents(plain)))
  }
  return {
    isRight(word) {
      const found = known.get(word) ?? check(word)
      known.set(word, found)
      return found
    },
    suggest: (word) =>
      hunspell.getSpellingSuggestions(word.replaceAll('’', "'")).filter((suggestion) => !hasStray(suggestion)),
  }
}

/** Whether a word is right. */
export type IsRight = (word: string) => boolean

export interface Misspelling {
  start: number
  end: number
  word: string
}

const addresses = /(?<!\S)(?:\S+:\/\/\S+|\S+@\S+)|\bwww\.\S+/g
/** A run of letters with what holds words together; digits make it a number or a name, which nobody can check. */
const words = /[\p{L}\p{M}\p{N}]+(?:['’-][\p{L}\p{M}\p{N}]+)*/gu
const isLatin = /^[\p{Script=Latin}\p{M}'’-]+$/u
/** "Nooo", "shhh" and "aaargh" are sounds. */
const isSound = /(\p{L})\1\1/iu
const isInCapitals = (word: string) => word.length > 1 && word === word.toUpperCase()
const isApostrophe = (character: string | undefined) => character === "'" || character === '’'

/** What a word is when a speaker swallows its beginning or its end: "'em", "goin'". */
function isClipped(text: string, start: number, end: number, isRight: IsRight): boolean {
  const word = text.slice(start, end)
  if (isApostrophe(text[end]) && /in$/i.test(word) && isRight(`${word}g`)) return true
  return isApostrophe(text[start - 1]) && isRight(`'${word}`)
}

const misspelled = (text: string, start: number, end: number, isRight: IsRight): boolean => {
  const word = text.slice(start, end)
  return (
    word.length > 1 &&
    isLatin.test(word) &&
    !isInCapitals(word) &&
    !isSound.test(word) &&
    !isRight(word) &&
    !isClipped(text, start, end, isRight)
  )
}

/** The words of a text that are wrong. Of a word with hyphens only the wrong parts. */
export function misspellings(text: string, isRight: IsRight): Misspelling[] {
  const readable = text.replace(addresses, (address) => ' '.repeat(address.length))
  return Array.from(readable.matchAll(words)).flatMap(({ 0: whole, index }) => {
    if (!misspelled(readable, index, index + whole.length, isRight)) return []
    let start = index
    return whole.split('-').flatMap((word) => {
      const place = { start, end: start + word.length, word }
      start = place.end + 1
      return misspelled(readable, place.start, place.end, isRight) ? [place] : []
    })
  })
}

/** Whether so much of a text is wrong that it seems to be in another language. */
export const isMostlyMisspelled = (text: string, wrong: number): boolean => {
  const count = text.split(/\s+/).filter(Boolean).length
  return count > 4 && wrong / count > 0.3
}

/** A word as it is known, however it stands in a sentence: "Mara's", "MARA" and "Mara" are one. */
export const knownWord = (word: string): string => word.replaceAll('’', "'").replace(/'s$/i, '').toLowerCase()

/** The words that a cue or a heading teaches. */
export const wordsIn = (text: string): string[] =>
  Array.from(text.matchAll(words)).flatMap(({ 0: word }) => word.split('-').map(knownWord))

/** Characters of the East Asian scripts that are as wide as they are high. Some exist half as wide, too; those don't count. */
export const wide = String.raw`\p{Script=Han}\p{Script=Hiragana}\u30a0-\u30ff\u31f0-\u31ff\uac00-\ud7a3\u1100-\u115f\u3130-\u318f\u3000-\u3029\u3030-\u303f\u3200-\u33ff\uff01-\uff60\uffe0-\uffe6`

/** One picture, of however many characters: a flag, a key with its digit, a family, a hand with its colour. */
export const symbol = String.raw`(?:[\d#*]\ufe0f?\u20e3|[\u{1f1e6}-\u{1f1ff}]{2}|\p{So}[\p{M}\p{Emoji_Modifier}\u{e0020}-\u{e007f}]*(?:\u200d\p{So}[\p{M}\p{Emoji_Modifier}]*)*)`

/** Drawn over or into the letter before, or not at all. */
export const roomless = String.raw`\p{Mn}\p{Me}\p{Cf}\u1160-\u11ff`

const unusual = new RegExp(`[\\p{So}${roomless}\\u{10000}-\\u{10ffff}${wide}]`, 'u')
const character = new RegExp(`(?<wide>[${wide}])|(?<symbol>${symbol})|(?<roomless>[${roomless}])|[^]`, 'gu')

/** An emoji is one em wide, which is more than a letter. */
const symbolCells = 1.667
const wideCells = 2

/** Whether every character of a text has one cell to itself, as in most texts. */
export const hasPlainCells = (text: string): boolean => !unusual.test(text)

const wideRun = new RegExp(`[${wide}][${wide}\\p{M}]*`, 'gu')

/** Where letters stand that take two cells each. */
export const wideRuns = (text: string): { start: number; end: number }[] =>
  Array.from(text.matchAll(wideRun), ({ index, 0: { length } }) => ({ start: index, end: index + length }))

function count(text: string): { letters: number; symbols: number } {
  let letters = 0
  let symbols = 0
  for (const { groups } of text.matchAll(character)) {
    if (groups?.symbol) symbols += 1
    else if (groups?.wide) letters += wideCells
    else if (!groups?.roomless) letters += 1
  }
  return { letters, symbols }
}

/** The width that a text is drawn in on a typewriter, in letters. */
export function drawnCells(text: string): number {
  if (hasPlainCells(text)) return text.length
  const { letters, symbols } = count(text)
  return letters + symbolCells * symbols
}

/** The same in whole letters, as a line has them. */
export function textCells(text: string): number {
  if (hasPlainCells(text)) return text.length
  const { letters, symbols } = count(text)
  return letters + Math.round(symbolCells * symbols)
}

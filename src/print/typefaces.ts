import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { TextStyle } from './sheet'

const { resolve } = createRequire(import.meta.url)

type Ranges = readonly (readonly [first: number, last: number])[]

const readRanges = (text: string): Ranges =>
  text.split(',').map((range) => {
    const [first = '', last = first] = range.replace('U+', '').split('-')
    return [Number.parseInt(first, 16), Number.parseInt(last, 16)]
  })

/** The typeface comes in one file for each group of letters, with a table that says which are where. */
const groups = Object.entries(
  JSON.parse(readFileSync(resolve('@fontsource/courier-prime/unicode.json'), 'utf8')) as Record<string, string>,
).map(([name, ranges]) => ({ name, ranges: readRanges(ranges) }))

const mainGroup = 'latin'
const commonText = /^[ -~\u00a0-\u00ff\u2013-\u2026]*$/

function groupOf(letter: string): string {
  const code = letter.codePointAt(0)!
  const holds = ({ ranges }: { ranges: Ranges }) => ranges.some(([first, last]) => code >= first && code <= last)
  return groups.find(holds)?.name ?? mainGroup
}

/** The font files that a text needs, each with its piece of it. */
export function fontPieces(text: string, { bold, italic }: TextStyle): { text: string; font: string }[] {
  const style = `${bold ? 700 : 400}-${italic ? 'italic' : 'normal'}`
  const font = (group: string) => `courier-prime-${group}-${style}`
  if (commonText.test(text)) return [{ text, font: font(mainGroup) }]
  const pieces: { text: string; font: string }[] = []
  for (const letter of text) {
    const last = pieces.at(-1)
    const own = font(groupOf(letter))
    if (last?.font === own) last.text += letter
    else pieces.push({ text: letter, font: own })
  }
  return pieces
}

export const fontFile = (font: string): string => resolve(`@fontsource/courier-prime/files/${font}.woff`)

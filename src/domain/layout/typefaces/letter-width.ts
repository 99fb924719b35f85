import { roomless, symbol, wide } from './cells'
import { letterRanges, letterWidths } from './letter-widths'

/** Of each letter in the ranges, as `letterWidths` has them. A typeface without italics slants nothing. */
export interface LetterWidths {
  regular: string
  bold: string
  italic?: string
  boldItalic?: string
}

/** What prose is laid out in: its letters differ in width. On screen others may stand in these lines. */
export type Typeface = keyof typeof letterWidths

export const isTypeface = (name: string | undefined): name is Typeface =>
  name !== undefined && Object.hasOwn(letterWidths, name)

export interface Slant {
  bold?: boolean
  italic?: boolean
}

const tables = new Map<LetterWidths, Partial<Record<keyof LetterWidths, Uint16Array>>>()

function readTable(text: string, regular?: Uint16Array): Uint16Array {
  const table = new Uint16Array(Math.max(...letterRanges.map(([, last]) => last)) + 1)
  const widths = text.split(' ')
  let next = 0
  for (const [first, last] of letterRanges)
    for (let letter = first; letter <= last; letter++)
      table[letter] = Number(widths[next++]) + (regular ? regular[letter]! : 0)
  return table
}

function tableOf(typeface: Typeface | LetterWidths, { bold, italic }: Slant): Uint16Array {
  const own: LetterWidths = typeof typeface === 'string' ? letterWidths[typeface] : typeface
  const slanted = bold ? 'boldItalic' : 'italic'
  const style = italic && own[slanted] ? slanted : bold ? 'bold' : 'regular'
  let known = tables.get(own)
  if (!known) tables.set(own, (known = {}))
  return (known[style] ??= readTable(own[style]!, style === 'regular' ? undefined : tableOf(own, {})))
}

const takesNoRoom = new RegExp(`[${roomless}]`, 'u')
/** Letters of other scripts come from typefaces of the reader's machine: as wide as they usually are. */
const isWide = new RegExp(`[${wide}]`, 'u')
const symbolHere = new RegExp(symbol, 'uy')

/** A tab parts the cells of a table's row. It is as wide as these on paper, and never wider on screen. */
export const tabBlanks = '    '

function unusualWidth(letter: string, table: Uint16Array): number {
  if (letter === '\t') return tabBlanks.length * table[0x20]!
  if (takesNoRoom.test(letter)) return 0
  if (isWide.test(letter)) return 1000
  return table[letter.normalize('NFD').codePointAt(0)!] || table[0x6e]!
}

/**
 * How wide each character of a text is, in thousandths of its font size. The same on every machine, so that pages end
 * at the same word wherever they are laid out. What several characters draw together is as wide as the first of them.
 */
export function eachWidth(
  text: string,
  typeface: Typeface | LetterWidths,
  slant: Slant,
  widths: Uint16Array,
  start = 0,
) {
  const table = tableOf(typeface, slant)
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    const known = table[code]
    if (known) {
      widths[start + index] = known
      continue
    }
    symbolHere.lastIndex = index
    const picture = symbolHere.exec(text)?.[0]
    const letter = picture ?? String.fromCodePoint(text.codePointAt(index)!)
    widths[start + index] = picture ? 1000 : unusualWidth(letter, table)
    widths.fill(0, start + index + 1, start + index + letter.length)
    index += letter.length - 1
  }
}

/** Of a text in one style, in em. */
export function textWidth(text: string, typeface: Typeface | LetterWidths, slant: Slant): number {
  const widths = new Uint16Array(text.length)
  eachWidth(text, typeface, slant, widths)
  return widths.reduce((sum, width) => sum + width, 0) / 1000
}

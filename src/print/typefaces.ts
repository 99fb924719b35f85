import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { TextStyle } from './sheet'

const { resolve } = createRequire(import.meta.url)

/**
 * The typeface of scripts, then those that lend it letters it doesn't have. Each is a package with one font file for
 * each group of letters and a table that says which are where. Only the first has to be installed.
 */
const packages = ['courier-prime', 'noto-sans-mono', 'noto-sans-jp', 'noto-emoji']
const mainFont = { face: 'courier-prime', group: 'latin' }
/** Letters that the main font file has for certain; most texts need no closer look. */
const commonText = /^[ -~\u00a0-\u00ff\u2013-\u2026]*$/

interface LetterGroup {
  face: string
  group: string
  ranges: readonly (readonly [first: number, last: number])[]
}

function folderOf(face: string): string | undefined {
  try {
    return dirname(resolve(`@fontsource/${face}/unicode.json`))
  } catch {
    return undefined
  }
}

let knownGroups: readonly LetterGroup[] | undefined

function letterGroups(): readonly LetterGroup[] {
  knownGroups ??= packages.flatMap((face) => {
    const folder = folderOf(face)
    if (!folder) return []
    const table = JSON.parse(readFileSync(join(folder, 'unicode.json'), 'utf8')) as Record<string, string>
    return Object.entries(table).map(([name, ranges]) => ({
      face,
      group: name.replace(/[[\]]/g, ''),
      ranges: ranges.split(',').map((range) => {
        const [first = '', last = first] = range.replace('U+', '').split('-')
        return [Number.parseInt(first, 16), Number.parseInt(last, 16)] as const
      }),
    }))
  })
  return knownGroups
}

function fontWith(letter: string): { face: string; group: string } {
  const code = letter.codePointAt(0)!
  return letterGroups().find(({ ranges }) => ranges.some(([first, last]) => code >= first && code <= last)) ?? mainFont
}

const fileName = ({ face, group }: { face: string; group: string }, { bold, italic }: TextStyle) =>
  `${face}-${group}-${bold ? 700 : 400}-${italic ? 'italic' : 'normal'}.woff`

/** The font files that a text needs, each with its piece of it. */
export function fontPieces(text: string, style: TextStyle): { text: string; font: string }[] {
  if (commonText.test(text)) return [{ text, font: fileName(mainFont, style) }]
  const pieces: { text: string; font: string }[] = []
  for (const letter of text) {
    const last = pieces.at(-1)
    const font = fileName(fontWith(letter), style)
    // A blank or a joiner between letters of one font is in that font, too.
    if (last && (last.font === font || /[\s\p{M}\u200d]/u.test(letter))) last.text += letter
    else pieces.push({ text: letter, font })
  }
  return pieces
}

export function fontFile(font: string): string {
  const face = packages.find((name) => font.startsWith(`${name}-`))!
  const file = join(folderOf(face)!, 'files', font)
  // Not every typeface has italics.
  return existsSync(file) ? file : file.replace('-italic.woff', '-normal.woff')
}

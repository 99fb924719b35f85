import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { TextStyle } from './sheet'

const { resolve } = createRequire(import.meta.url)

interface Face {
  name: string
  /** How far below its upper edge a line of type stands, in relation to its height. The same for borrowed letters. */
  baseline: number
}

const typewriter: Face = { name: 'courier-prime', baseline: 0.78 }
/** The typefaces of prose, as its format calls them. */
const proseFaces: Readonly<Record<string, Face>> = { Inter: { name: 'inter', baseline: 0.86 } }
/**
 * They lend a text the letters that its own typeface doesn't have. Each is a package with one font file for each group
 * of letters and a table that says which are where. None of them has to be installed.
 */
const lenders = ['noto-sans-mono', 'noto-sans-jp', 'noto-emoji']

const faces = [typewriter, ...Object.values(proseFaces)].map(({ name }) => name).concat(lenders)

const faceOf = (typeface: string | undefined) => proseFaces[typeface ?? ''] ?? typewriter
export const baselineOf = (typeface: string | undefined): number => faceOf(typeface).baseline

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

const knownGroups = new Map<string, readonly LetterGroup[]>()

function letterGroups(face: string): readonly LetterGroup[] {
  const known = knownGroups.get(face)
  if (known) return known
  const folder = folderOf(face)
  const table = folder && (JSON.parse(readFileSync(join(folder, 'unicode.json'), 'utf8')) as Record<string, string>)
  const groups = Object.entries(table || {}).map(([name, ranges]) => ({
    face,
    group: name.replace(/[[\]]/g, ''),
    ranges: ranges.split(',').map((range) => {
      const [first = '', last = first] = range.replace('U+', '').split('-')
      return [Number.parseInt(first, 16), Number.parseInt(last, 16)] as const
    }),
  }))
  knownGroups.set(face, groups)
  return groups
}

function fontWith(letter: string, own: string): { face: string; group: string } {
  const code = letter.codePointAt(0)!
  return (
    [own, ...lenders]
      .flatMap(letterGroups)
      .find(({ ranges }) => ranges.some(([first, last]) => code >= first && code <= last)) ?? latin(own)
  )
}

const latin = (face: string) => ({ face, group: 'latin' })

const fileName = ({ face, group }: { face: string; group: string }, { bold, italic }: TextStyle) =>
  `${face}-${group}-${bold ? 700 : 400}-${italic ? 'italic' : 'normal'}.woff`

/** The font files that a text needs, each with its piece of it. */
export function fontPieces(text: string, style: TextStyle, typeface?: string): { text: string; font: string }[] {
  const { name } = faceOf(typeface)
  if (commonText.test(text)) return [{ text, font: fileName(latin(name), style) }]
  const pieces: { text: string; font: string }[] = []
  for (const letter of text) {
    const last = pieces.at(-1)
    const font = fileName(fontWith(letter, name), style)
    // A blank or a joiner between letters of one font is in that font, too.
    if (last && (last.font === font || /[\s\p{M}\u200d]/u.test(letter))) last.text += letter
    else pieces.push({ text: letter, font })
  }
  return pieces
}

export function fontFile(font: string): string {
  const face = faces.find((name) => font.startsWith(`${name}-`))!
  const file = join(folderOf(face)!, 'files', font)
  // Not every typeface has italics.
  return existsSync(file) ? file : file.replace('-italic.woff', '-normal.woff')
}

import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { create, type Font } from 'fontkit'
import type { TextStyle } from '#domain/layout'

const { resolve } = createRequire(import.meta.url)

/** A package has one font file for each group of letters, and a table that says which are where. */
interface LetterGroup {
  name: string
  ranges: readonly (readonly [first: number, last: number])[]
}

interface FontPackage {
  folder: string
  /** Every file holds all weights. */
  isVariable: boolean
  groups: readonly LetterGroup[]
}

const parsedRange = (range: string): LetterGroup['ranges'][number] => {
  const [first = '', last = first] = range.replace('U+', '').split('-')
  return [Number.parseInt(first, 16), Number.parseInt(last, 16)]
}

function findPackage(face: string): FontPackage | undefined {
  for (const scope of ['@fontsource', '@fontsource-variable'])
    try {
      const table = resolve(`${scope}/${face}/unicode.json`)
      const groups = Object.entries(JSON.parse(readFileSync(table, 'utf8')) as Record<string, string>)
      return {
        folder: join(dirname(table), 'files'),
        isVariable: scope === '@fontsource-variable',
        groups: groups.map(([name, ranges]) => ({
          name: name.replace(/[[\]]/g, ''),
          ranges: ranges.split(',').map(parsedRange),
        })),
      }
    } catch {
      // None of them has to be installed.
    }
  return undefined
}

const packages = new Map<string, FontPackage | undefined>()

function packageOf(face: string): FontPackage | undefined {
  if (!packages.has(face)) packages.set(face, findPackage(face))
  return packages.get(face)
}

/** The group of a typeface's letters that has this one. */
export const letterGroup = (face: string, code: number): string | undefined =>
  packageOf(face)?.groups.find(({ ranges }) => ranges.some(([first, last]) => code >= first && code <= last))?.name

/** By the name of the file and the weight: reading one takes longer than printing a page. */
const opened = new Map<string, Font>()

/** A PDF tells its fonts apart by their names, but the files of a typeface are often called the same. */
export const named = (font: Font, name: string): Font => Object.defineProperty(font, 'postscriptName', { value: name })

/** Every letter takes its own width, as the layout has measured it, and every figure that of the others. */
function withoutKerning(font: Font): Font {
  const layout = font.layout.bind(font)
  font.layout = (text: string, asked?: unknown) => {
    const features = Array.isArray(asked) ? Object.fromEntries(asked.map((name) => [name, true])) : {}
    return layout(text, { kern: false, liga: false, tnum: true, ...features })
  }
  return font
}

/** Paperwork has no bolder letters than these: its tables are small and full. */
const boldWeights: Readonly<Record<string, number>> = { 'public-sans': 600 }

const openFile = (file: string) => create(readFileSync(file)) as Font

/** The font of a group of letters. Not every typeface has italics. */
export function packagedFont(face: string, group: string, { bold, italic }: TextStyle): Font {
  const { folder, isVariable } = packageOf(face)!
  const weight = bold ? (boldWeights[face] ?? 700) : 400
  const key = `${face}-${group}-${weight}-${italic ? 'italic' : 'normal'}`
  const known = opened.get(key)
  if (known) return known
  const own = join(folder, `${key}.woff`)
  const font = isVariable
    ? withoutKerning(openFile(join(folder, `${face}-${group}-wght-normal.woff2`)).getVariation({ wght: weight }))
    : openFile(existsSync(own) ? own : own.replace('-italic.woff', '-normal.woff'))
  opened.set(key, named(font, key))
  return font
}

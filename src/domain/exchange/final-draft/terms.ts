import { highlightColors, paletteColor, paletteNames } from '#domain/document/colors'
import type { Attributes, ElementFormat, ElementKind } from '#domain/document/types'

// The words of Final Draft's files, and the measures that they are in: inches across, points down, colours of 48 bits.

/** Kinds of ours → what Final Draft calls them. */
export const typeNames: Readonly<Record<string, string>> = {
  general: 'General',
  scene: 'Scene Heading',
  action: 'Action',
  character: 'Character',
  parens: 'Parenthetical',
  dialogue: 'Dialogue',
  transition: 'Transition',
  shot: 'Shot',
  'start-act': 'New Act',
  'end-act': 'End of Act',
}

export const kindsByType: ReadonlyMap<string, ElementKind> = new Map(
  Object.entries(typeNames).map(([kind, name]) => [name, kind]),
)

/** Names of styles → flags of a format, in the order in which they are written. */
export const styleFlags = {
  AllCaps: 'caps',
  Bold: 'bold',
  Italic: 'italic',
  Underline: 'underline',
  Strikeout: 'strikethrough',
} as const satisfies Record<string, keyof ElementFormat>

/** Names of styles → marks of a text. */
export const styleMarks = {
  Bold: 'b',
  Italic: 'i',
  Underline: 'u',
  Strikeout: 's',
  AllCaps: 'upper-case',
} as const satisfies Record<string, keyof Attributes>

/** Where the text begins on the paper, in inches. */
export const leftEdge = 1.5
const cellsPerInch = 10

export const inches = (cells: number): string => (cells / cellsPerInch).toFixed(2)
export const inchesFromEdge = (cells: number): string => (leftEdge + cells / cellsPerInch).toFixed(2)

const numberOf = (text: string | undefined): number | undefined => {
  const value = text === undefined || !text.trim() ? Number.NaN : Number(text)
  return Number.isFinite(value) ? value : undefined
}

/** A place or a length across the paper; with others than these no page could ever be filled. */
const inchesOf = (text: string | undefined): number | undefined => {
  const value = numberOf(text)
  return value !== undefined && Math.abs(value) <= 50 ? value : undefined
}

export { inchesOf, numberOf }

/** A length on the page grid; lengths in files are rounded to a hundredth of an inch. */
export const cellsOf = (length: number): number => Math.round(length * cellsPerInch * 10) / 10

/** "#ffe066" → "#FFFFE0E06666"; what is 48 bits wide already stays. */
const wideColor = (color: string): string =>
  /^#[\da-f]{6}$/i.test(color)
    ? `#${color
        .slice(1)
        .replace(/../g, (channel) => channel + channel)
        .toUpperCase()}`
    : color

/** Red, green and blue as 0 to 255, from a colour of 24 or 48 bits. */
function channelsOf(color: string): readonly number[] | undefined {
  const digits = /^#((?:[\da-f]{6}){1,2})$/i.exec(color)?.[1]
  if (!digits) return undefined
  const size = digits.length / 3
  return [0, 1, 2].map((channel) => Number.parseInt(digits.slice(channel * size, channel * size + 2), 16))
}

const isGray = ([red = 0, green = 0, blue = 0]: readonly number[]) =>
  Math.max(red, green, blue) - Math.min(red, green, blue) < 12

/** White paper and black ink are no colours that anybody chose. */
export const isChosenColor = (color: string | undefined, usual: 'white' | 'black'): color is string => {
  const channels = color === undefined ? undefined : channelsOf(color)
  return channels?.some((channel) => channel !== (usual === 'white' ? 255 : 0)) === true
}

/** The palette's name for a colour: the one that it was written from, else the nearest. */
export function nearestColor(color: string, shades: readonly number[], names: readonly string[]): string | undefined {
  const channels = channelsOf(color)
  if (!channels) return undefined
  const distance = (other: string) =>
    channelsOf(other)!.reduce((sum, channel, index) => sum + (channel - channels[index]!) ** 2, 0)
  return names
    .filter((name) => isGray(channels) === (name === 'gray'))
    .flatMap((name) => shades.flatMap((shade) => ({ name, value: paletteColor(name, shade) })))
    .flatMap(({ name, value }) => (value && channelsOf(value) ? { name, far: distance(value) } : []))
    .reduce<{ name: string; far: number } | undefined>(
      (best, other) => (best && best.far <= other.far ? best : other),
      undefined,
    )?.name
}

/** Highlights are written in the shade of paper, text in one that can be read. */
const highlightShade = 10
const textShade = 50

export const highlightColorOf = (color: string): string | undefined =>
  nearestColor(color, [highlightShade, 20, 40, textShade], highlightColors)
export const textColorOf = (color: string): string | undefined => nearestColor(color, [textShade, 70], paletteNames)

const written = (color: unknown, shade: number): string | undefined => {
  const value = typeof color === 'string' ? (color.startsWith('#') ? color : paletteColor(color, shade)) : undefined
  return value && wideColor(value)
}
export const writtenHighlight = (color: unknown): string | undefined => written(color, highlightShade)
export const writtenTextColor = (color: unknown): string | undefined => written(color, textShade)

/** The papers of revisions, as other programs name and colour them. */
export const revisionPapers: Readonly<Record<string, string>> = {
  white: '#FFFFFFFFFFFF',
  blue: '#ADADD8D8E6E6',
  pink: '#FFFFC0C0CBCB',
  yellow: '#FFFFFFFF9999',
  green: '#9898FBFB9898',
  goldenrod: '#DADAA5A52020',
  buff: '#F0F0DCDC8282',
  salmon: '#FAFA80807272',
  cherry: '#DEDE31316363',
}

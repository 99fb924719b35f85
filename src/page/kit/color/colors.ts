import { highlightColors, isColor, paletteNames, revisionColors } from '#domain/document'

/** The colours of tags, notes and most other things that people colour. */
export const defaultPalette = highlightColors

/** What a question offers; light ones lie between the warm and the cold. */
export const questionColors = 'pink red orange yellow lime green teal cyan blue indigo violet primary gray'.split(' ')

export type PaletteColor = (typeof paletteNames)[number] | 'purple' | 'grape'
export type ColorName = PaletteColor | (typeof revisionColors)[number]

const known: ReadonlySet<string> = new Set([...paletteNames, ...revisionColors, 'purple', 'grape'])

/** For names that come from stored records. */
export const isColorName = (name: unknown): name is ColorName => typeof name === 'string' && known.has(name)

/** The colour as a value of a style; 10 lies behind text, 50 is a dot, 60 a small one. */
export function colorValue(color: string | undefined, shade = 50): string {
  if (color === undefined || !isColor(color)) return 'transparent'
  if (color.startsWith('#') || color.startsWith('rgb')) return color
  if (color === 'white') return '#fff'
  return `var(--${color === 'purple' ? 'violet' : color}-${shade})`
}

/** 'ui-gray' reads 'Ui Gray'. */
export const colorLabel = (color: string): string =>
  color
    .split('-')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ')

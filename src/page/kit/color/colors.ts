/** The hues that people choose from; each is a ramp of the palette. */
export const hues = [
  'red',
  'pink',
  'grape',
  'violet',
  'purple',
  'indigo',
  'blue',
  'cyan',
  'teal',
  'green',
  'lime',
  'yellow',
  'orange',
  'gray',
  'primary',
] as const

/** In the order in which a production hands out its pages. */
export const revisionColors = [
  'white',
  'blue',
  'pink',
  'yellow',
  'green',
  'goldenrod',
  'buff',
  'salmon',
  'cherry',
] as const

export type ColorName = (typeof hues)[number] | (typeof revisionColors)[number]

const known: ReadonlySet<string> = new Set([...hues, ...revisionColors])

/** For names that come from stored records. */
export const isColorName = (name: unknown): name is ColorName => typeof name === 'string' && known.has(name)

/** The colour as a value of a style; 10 lies behind text, 50 is a dot, 60 a small one. */
export function colorValue(color: string | undefined, shade = 50): string {
  if (color === undefined) return 'transparent'
  if (color.startsWith('#') || color.startsWith('rgb')) return color
  if (color === 'white') return '#fff'
  return `var(--${color === 'purple' ? 'violet' : color}-${shade})`
}

import openColor from 'open-color/open-color.json' with { type: 'json' }
import type { Edition } from './types'

/** Shade → "#rrggbb"; higher is darker. */
type Shades = Readonly<Record<number, string>>

const hue = (shades: readonly string[]): Shades => Object.fromEntries(shades.map((color, index) => [index * 10, color]))

const sharedPalette = {
  lime: hue(openColor.lime),
  orange: hue(openColor.orange),
  yellow: hue(openColor.yellow),
  green: hue(openColor.green),
  indigo: hue(openColor.indigo),
  cyan: hue(openColor.cyan),
  violet: hue(openColor.violet),
  purple: hue(openColor.violet),
  red: hue(openColor.red),
  blue: hue(openColor.blue),
  pink: hue(openColor.pink),
  teal: hue(openColor.teal),
  grape: hue(openColor.grape),
  gray: { ...hue(openColor.gray), 5: '#f9fafb', 85: '#343638', 95: '#060504' },
}

type Palette = Readonly<Record<string, Shades | undefined>>

const palettes: Readonly<Record<Edition, Palette>> = {
  velmorapro: {
    ...sharedPalette,
    primary: {
      1: '#EAE5F7',
      5: '#D7CDF0',
      10: '#C5B9F2',
      20: '#9981E5',
      30: '#7758D4',
      35: '#786CFF',
      40: '#5B37C2',
      50: '#4C1BB8',
      60: '#39148A',
      70: '#2E176B',
      80: '#270E5D',
      90: '#130B25',
      95: '#725DDC',
      99: '#270E5D',
    },
  },
  quorvel: {
    ...sharedPalette,
    primary: {
      1: '#FDFCFC',
      5: '#fff6cc',
      10: '#fff3bf',
      20: '#ffec99',
      30: '#ffe066',
      35: '#ffda40',
      40: '#ffd43b',
      50: '#fcc419',
      60: '#fab005',
      70: '#f59f00',
      80: '#f08c00',
      90: '#e67700',
    },
  },
}

/**
 * A colour of the application's palette as "#rrggbb": shade 20 serves backgrounds, 40 and 50 dots, strokes and charts.
 * Nothing for a name or shade that the palette lacks.
 */
export const paletteColor = (name: string, shade = 50, edition: Edition = 'velmorapro'): string | undefined =>
  palettes[edition][name]?.[shade]

/** "#4c1bb8", "rgb(76 27 184)" or the name of a colour: what people chose, and nothing that a style would do beside it. */
export const isColor = (text: string): boolean =>
  /^(?:#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})|rgba?\([\d\s.,%/]{5,40}\)|[a-z][a-z\d-]{0,30})$/i.test(text)

/** Of the lines of a character who stands out and has no colour yet. */
export const usualSpeechColor = 'yellow'

export const highlightColors = [
  'teal',
  'blue',
  'red',
  'yellow',
  'purple',
  'pink',
  'orange',
  'green',
  'indigo',
  'lime',
  'gray',
] as const

/** Revisions of a shooting script are printed on paper of these colours, in this order. */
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

export const isRevisionColor = (name: unknown): name is (typeof revisionColors)[number] =>
  (revisionColors as readonly unknown[]).includes(name)

/** Marked text on white paper; light papers get the darker ink of their hue. */
export const revisionTextColors: Readonly<Record<(typeof revisionColors)[number], string>> = {
  white: openColor.gray[9]!,
  blue: openColor.blue[8]!,
  pink: openColor.pink[8]!,
  yellow: openColor.yellow[9]!,
  green: openColor.green[9]!,
  goldenrod: '#b98305',
  buff: '#b8924a',
  salmon: '#dd6a50',
  cherry: '#b0213c',
}

export const paletteNames = [
  'pink',
  'red',
  'orange',
  'yellow',
  'lime',
  'green',
  'teal',
  'cyan',
  'blue',
  'indigo',
  'violet',
  'primary',
  'gray',
] as const

/** Carets and selections of collaborators, on a light and on a dark page. */
export const cursorColors = {
  blue: { light: '#0481FF', dark: '#42A0FF' },
  red: { light: '#F30A0A', dark: '#F85D5D' },
  green: { light: '#159700', dark: '#6CD75B' },
  magenta: { light: '#CC00AB', dark: '#FF80EB' },
  purple: { light: '#4F00D0', dark: '#B98FFF' },
  brown: { light: '#9B5D00', dark: '#CD994B' },
  teal: { light: '#00A6A6', dark: '#00BDBD' },
  neutral: { light: '#968F84', dark: '#968F84' },
} as const

import type { Edition } from './types'

/**
 * Typefaces that a script can be shown in, by the names that settings keep; the first is the edition's own. "Courier
 * Prime Sans" is known, too, but no browser reads the files that there are of it.
 */
export const scriptFonts = {
  velmorapro: { 'courier-prime': 'Courier Prime', 'courier-system': 'Courier System' },
  quorvel: { Inter: 'Inter', ptserif: 'PT Serif' },
} as const satisfies Record<Edition, Readonly<Record<string, string>>>

const otherEdition = { velmorapro: 'quorvel', quorvel: 'velmorapro' } as const

/** The typeface that was chosen. The same settings serve both editions, and what is one's typeface isn't the other's. */
export const scriptFont = (chosen: unknown, edition: Edition): string =>
  typeof chosen === 'string' && !(chosen in scriptFonts[otherEdition[edition]])
    ? chosen
    : Object.keys(scriptFonts[edition])[0]!

/** Zoom level → font size of the page in px. Level 1 is 16 px, each level a third of 4 px more. */
export const zoomFontSizes: Readonly<Record<string, number>> = {
  '-5': 8,
  '-4': 9.3333333,
  '-3': 10.6666666,
  '-2': 12,
  '-1': 13.3333333,
  '0': 14.6666666,
  '1': 16,
  '2': 17.3333333,
  '3': 18.6666666,
  '4': 20,
  '5': 21.3333333,
  '6': 22.6666666,
  '7': 24,
  '8': 25.3333333,
}

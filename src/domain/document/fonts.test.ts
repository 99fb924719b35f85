/*
 * Checks that a typeface belonging to the other edition gives way to the edition's first, while an
 * unlisted name passes through.
 */
import { expect, test } from 'vitest'
import { scriptFont } from './fonts'

test.each([
  [undefined, 'velmorapro', 'courier-prime'],
  ['courier-prime-sans', 'velmorapro', 'courier-prime-sans'],
  ['ptserif', 'velmorapro', 'courier-prime'],
  ['courier-system', 'quorvel', 'Inter'],
  ['soehne-mono', 'quorvel', 'soehne-mono'],
] as const)('%s in %s is shown in %s', (chosen, edition, font) => expect(scriptFont(chosen, edition)).toBe(font))

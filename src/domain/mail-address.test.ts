/*
 * Holds the three helpers to one another: an address with unseen signs or blanks is refused as it
 * stands and accepted once made plain, while other texts stay refused even then.
 */
import { expect, test } from 'vitest'
import { isMailAddress, plainMailAddress, strangeLettersIn } from './mail-address'

test.each([
  ['a blank that has no width', 'mara@example.com\u200b'],
  ['a hyphen that only shows at the end of a line', 'ma\u00adra@example.com'],
  ['a mark of the direction', '\u200emara@example.com'],
  ['letters as wide as Chinese ones', 'mara@ｅxample.com'],
  ['blanks around it', ' mara@example.com\u00a0'],
])('an address with %s is the one that people read', (_, text) => {
  expect(isMailAddress(text)).toBe(false)
  expect(plainMailAddress(text)).toBe('mara@example.com')
  expect(isMailAddress(plainMailAddress(text))).toBe(true)
})

test.each(['mara@example。com', 'mara@example', 'x<mara@example.com', 'mara@example.com\u0007'])(
  '%j is none',
  (text) => {
    expect(isMailAddress(plainMailAddress(text))).toBe(false)
  },
)

test('an address that only looks like another one is told by its letters', () => {
  // Cyrillic "і" and "а" among Latin letters are named in their order; "é" is Latin itself, and an
  // address without Latin letters mixes nothing.
  expect(strangeLettersIn('marіа@example.com')).toEqual(['і', 'а'])
  expect(strangeLettersIn('zoé@example.com')).toEqual([])
  expect(strangeLettersIn('мара@почта.рф')).toEqual([])
})

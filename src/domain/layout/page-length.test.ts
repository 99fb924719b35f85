/*
 * Pins how lines turn into pages and eighths and how typed lengths are read, then runs both
 * against each other, so that a length parsed into lines is formatted as the same text.
 */
import { expect, test } from 'vitest'
import { formatPageLength, pageEighths, parsePageLength } from './page-length'

test.each([
  [undefined, {}, undefined],
  [0, {}, undefined],
  [0, { wholePages: true }, '0'],
  [7, {}, ' ⅛'],
  [8, {}, ' ¼'],
  [47, {}, ' ⅞'],
  [48, {}, '1'],
  [54, {}, '1'],
  [55, {}, '1 ⅛'],
  [108, { ascii: true }, '2'],
  [60, { pageOffset: 2 }, '3 ⅛'],
  [20, { suffix: true, ascii: true }, ' 3/8 of a page'],
  [24, { suffix: true, ascii: true }, ' 1/2 a page'],
  [27, { suffix: true }, ' ½ of a page'],
  [50, { suffix: true }, '1 page'],
  [130, { suffix: true, ascii: true }, '2 1/2 pages'],
])('%j lines with %j read %j', (lines, options, text) => expect(formatPageLength(lines, options)).toBe(text))

test.each([
  ['', 'zero'],
  [' 0.0 ', 'zero'],
  ['0/8', 'zero'],
  ['3', 3],
  [1.5, 1.5],
  ['3/8', 0.375],
  ['⅜', 0.375],
  ['1 3/8', 1.375],
  ['1⅜', 1.375],
  ['1/0', 'invalid'],
  ['two', 'invalid'],
  ['-1', 'invalid'],
])('%j is read as %j', (typed, expected) => {
  const length = parsePageLength(typed)
  expect(length.kind === 'valid' ? length.pages : length.kind).toBe(expected)
})

test('a page has eight eighths, which begin where the trade counts them from', () => {
  const beginnings = [1, 8, 14, 21, 28, 34, 41, 48]
  for (let lines = 1; lines <= 3 * 54; lines++) {
    const [pages, rest] = [Math.floor((lines - 1) / 54), ((lines - 1) % 54) + 1]
    expect(pageEighths(lines), `${lines} lines`).toBe(8 * pages + beginnings.filter((first) => first <= rest).length)
  }
})

test.each(['1/8', '1/4', '3/8', '1/2', '5/8', '3/4', '7/8'])(
  '%s is written as it was typed, behind pages, too',
  (part) => {
    for (const typed of [part, `1 ${part}`, `12 ${part}`]) {
      // 3/8 is 20.25 lines, cut to 20, which is above 13 and reads 3/8 again; trim drops the blank
      // that a fraction without pages begins with.
      const length = parsePageLength(typed)
      expect(length.kind === 'valid' && formatPageLength(length.lines, { ascii: true })?.trim()).toBe(typed)
    }
  },
)

/*
 * Covers how header texts are cut into variables, how three texts share a line, and on which pages
 * they are shown.
 */
import { expect, test } from 'vitest'
import { fitHeaderFooter, renderHeaderFooterTemplate, showsHeaderFooter } from './header-footer'

const pieces = (text?: string) =>
  renderHeaderFooterTemplate<unknown>(
    text,
    (variable) => (typeof variable === 'string' ? { unknown: variable } : { sample: variable.sample }),
    (plain) => plain,
  )

// Tokens are matched to the letter: without its blanks, {{pg}} is handed on as unknown. A third
// brace or a line break keeps the text plain.
test.each([
  ['Page {{ pg }} of', ['Page ', { sample: '23.' }, ' of']],
  ['{{pg}}', [{ unknown: '{{pg}}' }]],
  ['{{{ pg }}', ['{{{', ' pg }}']],
  ['a{b', ['a', '{', 'b']],
  ['{{ p\ng }}', ['{{', ' p\ng }}']],
  ['', []],
  [undefined, []],
])('the variables of %j', (text, expected) => expect(pieces(text)).toEqual(expected))

// For 40, 40 and 3, two blanks leave 58 of the 60 characters. The short text takes 3, then the
// first long one half of 55 rounded down, 27, and the other 28.
test.each([
  [8, 0, 8, [8, 0, 8]],
  [30, 10, 15, [30, 10, 15]],
  [3, 10, 9, [9, 10, 9]],
  [70, 0, 3, [56, 0, 3]],
  [40, 40, 3, [27, 28, 3]],
])('headers of %d, %d and %d characters get %j', (left, center, right, columns) => {
  const texts = [left, center, right].map((length) => 'x'.repeat(length)) as [string, string, string]
  const fitted = fitHeaderFooter(60, texts)
  expect(fitted.map(({ width }) => width)).toEqual(columns)
  fitted.forEach(({ text, width, isCut }, index) => {
    expect(text.length).toBeLessThanOrEqual(width)
    expect(isCut).toBe(text !== texts[index])
  })
})

// Pages count from 0, and by default the first goes without.
test('headers begin on the second page, or with the pages that count', () => {
  const shown = (settings: Parameters<typeof showsHeaderFooter>[1]) =>
    [0, 1, 2, 3].filter((page) => showsHeaderFooter(page, settings))
  expect(shown({})).toEqual([1, 2, 3])
  expect(shown({ firstPageSkip: 0 })).toEqual([0, 1, 2, 3])
  expect(shown({ introPages: 2 })).toEqual([2, 3])
})

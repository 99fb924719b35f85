/*
 * Checks the order in which pieces of mixed-direction lines are drawn, and how a text's main
 * direction is found.
 */
import { expect, test } from 'vitest'
import { runsFromTheRight } from '#domain/layout'
import { inDrawnOrder } from './direction'

const drawn = (texts: string[], fromTheRight: boolean) =>
  inDrawnOrder(
    texts.map((text) => ({ text })),
    fromTheRight,
  ).map(({ text }) => text)

// In the first row the digits keep their order while the words around them swap sides and the
// brackets are mirrored.
test.each([
  ['a line from the right', ['שלום (12) עולם'], true, ['( עולם', '12', 'שלום )']],
  ['one word in an English line', ['He says שלום now'], false, ['He says ', 'שלום', ' now']],
  ['a Latin word in Arabic', ['مرحبا ', 'Bob'], true, ['Bob', 'مرحبا ']],
])('%s', (_what, texts, fromTheRight, expected) => {
  expect(drawn(texts, fromTheRight)).toEqual(expected)
})

// Digits and punctuation don't decide; without letters the answer is false.
test('the first letter says which way a text runs', () =>
  expect(['12 שלום', 'He: שלום', '...', '«مرحبا» Bob'].map(runsFromTheRight)).toEqual([true, false, false, true]))

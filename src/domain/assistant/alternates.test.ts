/*
 * Cuts the words out of texts that changed around or inside a selection, by the range that
 * `selectedPart` gives; undefined stands for a selection that is gone.
 */
import { expect, test } from 'vitest'
import { selectedPart } from '.'

const selection = { field: 'content', before: 'Ann says the', after: ' is empty now.' }

test.each([
  ['Ann says the harbour is empty now.', 'harbour'],
  ['Ann says the old port is empty now.', 'old port'],
  ['Rain. Ann says the harbour is empty now. She goes.', 'harbour'],
  ['Nobody is there.', undefined],
  ['Ann says the is empty now.', undefined],
])('selected words are found again as long as something of their line is left: %s', (text, words) => {
  const part = selectedPart(text, selection)
  expect(part && text.slice(...part)).toBe(words)
})

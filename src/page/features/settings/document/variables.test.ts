/*
 * Checks how templatePieces cuts up a text, with a star before each variable; unfinished or
 * doubled braces stay plain text.
 */
import { expect, test } from 'vitest'
import { templatePieces } from './variables'

test.each([
  ['', []],
  ['Page {{ pg }} of', ['Page ', '*{{ pg }}', ' of']],
  ['{{pg}}', ['*{{pg}}']],
  ['{{{ pg }}', ['{{{', ' pg }}']],
  ['a{b', ['a', '{', 'b']],
  ['{{ p\ng }}', ['{{', ' p\ng }}']],
])('%j', (text, pieces) =>
  expect(templatePieces(text).map((piece) => (piece.variable ? '*' : '') + piece.text)).toEqual(pieces),
)

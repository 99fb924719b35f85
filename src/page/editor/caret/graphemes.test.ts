import { expect, test } from 'vitest'
import { nextGrapheme, previousGrapheme } from './graphemes'
import { lineAt, lineSpans } from './lines'

test('a step never cuts an emoji or parts a letter from its accent', () => {
  expect(nextGrapheme('e\u0301x', 0)).toBe(2)
  expect(previousGrapheme('e\u0301x', 3)).toBe(2)
  expect(previousGrapheme('x', 0)).toBe(0)
  expect(nextGrapheme('👩‍🚀!', 0)).toBe(5)
  expect(previousGrapheme('!👩‍🚀', 6)).toBe(1)
})

test('between two lines the caret stands on the lower one, and a line ends before its blank', () => {
  const spans = lineSpans(['one two ', 'three'])
  expect(spans).toEqual([
    { start: 0, end: 7 },
    { start: 8, end: 13 },
  ])
  expect([0, 7, 8, 13].map((offset) => lineAt(spans, offset))).toEqual([0, 0, 1, 1])
})

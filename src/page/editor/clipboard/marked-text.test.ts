/*
 * Checks that withMarksOf matches words by their visible characters alone, in order.
 */
import { expect, test } from 'vitest'
import { withMarksOf } from './marked-text'

const b = { b: true } as const

test('marks find their words again, however the text is broken into lines', () => {
  // The mark spans a break and two blanks, so 4 to 15 here becomes 4 to 13 in the joined line.
  const page = { text: 'One bold\n  word. Two\u00a0 bold words.', ranges: [{ start: 4, end: 15, attrs: b }] }
  const [first, other, second] = withMarksOf(page, [
    { text: 'One bold word.' },
    { text: '• ' },
    { text: 'Two bold words.' },
  ])
  expect(first).toEqual({ text: 'One bold word.', ranges: [{ start: 4, end: 13, attrs: b }] })
  expect(other).toEqual({ text: '• ' })
  expect(second).toEqual({ text: 'Two bold words.' })
})

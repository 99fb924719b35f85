/*
 * Checks how change marks are written into a text and how the ranges of marks are read back, with
 * positions that leave deleted letters out.
 */
import { expect, test } from 'vitest'
import { type Attributes, type Paragraph, richText } from '#domain/document'
import { markedText } from './change-marks'
import { changeRanges } from './change-ranges'

const paragraph = (text: string, ...ranges: [start: number, end: number, attrs: Attributes][]): Paragraph => ({
  id: 'p',
  kind: 'action',
  content: { text, ranges: ranges.map(([start, end, attrs]) => ({ start, end, attrs })) },
})

test('positions are those of the text that is read', () => {
  const marked = paragraph(
    'a--b++--cxx',
    [1, 3, { del: 'ann' }],
    [4, 6, { ins: 'ann' }],
    [6, 8, { del: true }],
    [9, 11, { ins: true, 'hidden-change': true }],
  )
  // Without the deleted letters the text reads ab++cxx, so the insertion at 4 to 6 moves back by
  // two; the hidden one isn't listed.
  expect(changeRanges(marked)).toEqual({
    deleted: [
      [1, 3],
      [4, 6],
    ],
    inserted: [[2, 4]],
  })
  expect(changeRanges(marked, { end: 5 })).toEqual({ deleted: [[1, 3]], inserted: [[2, 3]] })
  // The limits count the marked text: the deletion at 1 to 3 ends before 5 and drops out, yet its
  // length still turns 5 into 3.
  expect(changeRanges(marked, { start: 5 })).toEqual({ deleted: [[4, 6]], inserted: [[3, 4]] })
})

test('the marked text holds both versions, the older one in its style', () => {
  const older = richText('The old tide turns.', [{ start: 4, end: 7, attrs: { i: true, comment: 'k' } }])
  const newer = richText('The tide turns back.')
  const marked = markedText(older, newer, { owner: 'ann' })
  expect(marked).toEqual({
    text: 'The old tide turns back.',
    ranges: [
      { start: 4, end: 7, attrs: { i: true, del: 'ann' } },
      { start: 7, end: 8, attrs: { del: 'ann' } },
      { start: 18, end: 23, attrs: { ins: 'ann' } },
    ],
  })
  expect(markedText(older, newer, { noDeletions: true }).text).toBe(newer.text)
  // Hidden positions count the newer text, where the insertion begins at 14, not at 18 as in the
  // marked text.
  expect(markedText(older, newer, { noDeletions: true }, { inserted: [[14, 19]], deleted: [] })).toEqual(newer)
})

import { expect, test } from 'vitest'
import { type Attributes, type Paragraph, richText } from '#domain/document'
import { markedText } from './change-marks'
import { changeRanges, changesInRange } from './change-ranges'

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
  expect(changeRanges(marked)).toEqual({
    deleted: [
      [1, 3],
      [4, 6],
    ],
    inserted: [[2, 4]],
    revised: [],
    hidden: [[5, 7]],
    all: [
      [1, 3],
      [4, 6],
      [6, 8],
      [9, 11],
    ],
    deletedLength: 4,
  })
  expect(changeRanges(marked, { end: 5 })).toMatchObject({ inserted: [[2, 3]], deletedLength: 2 })
  expect(changeRanges(marked, { start: 5 })).toMatchObject({
    inserted: [[3, 4]],
    all: [
      [4, 6],
      [6, 8],
      [9, 11],
    ],
  })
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
  expect(markedText(older, newer, { noDeletions: true }, { inserted: [[14, 19]], deleted: [] })).toEqual(newer)
})

test('a selection finds the changes that it touches, deleted text too', () => {
  const marked = paragraph('one old new two', [4, 8, { del: true }], [8, 12, { ins: true }])
  expect(changesInRange(marked, 4, 6)).toEqual([
    { kind: 'del', start: 4, end: 8, text: 'old ' },
    { kind: 'ins', start: 4, end: 8, text: 'new ' },
  ])
  expect(changesInRange(marked, 0, 3)).toEqual([])
})

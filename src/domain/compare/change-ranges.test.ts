import { expect, test } from 'vitest'
import type { Attributes, Paragraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import { changeMarksOp, changeRanges } from './change-ranges'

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

test('the marked text holds both versions', () => {
  const [older, newer] = [paragraph('The old tide turns.'), paragraph('The tide turns back.')]
  const op = changeMarksOp('content', older, newer, { owner: 'ann' })!
  const { document } = applyOps({ document: { order: ['p'], paragraphs: { p: newer } } }, [op])
  const { inserted, deletedLength } = changeRanges(document!.paragraphs['p']!)
  expect(document?.paragraphs['p']?.content?.text).toBe('The old tide turns back.')
  expect([inserted, deletedLength]).toEqual([[[14, 19]], 4])
})

test('nothing is marked where letters are the same, marks are unwanted or hidden', () => {
  const [older, newer] = [paragraph('one'), paragraph('one two')]
  expect(changeMarksOp('content', older, paragraph('one', [0, 3, { b: true }]))).toBeUndefined()
  expect(changeMarksOp('content', older, newer, { noInsertions: true })).toBeUndefined()
  const hiddenChanges = { p: { inserted: [[3, 5]] as const, deleted: [] } }
  expect(changeMarksOp('content', older, newer, { hiddenChanges })).toBeUndefined()
})

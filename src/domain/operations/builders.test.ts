import { expect, test } from 'vitest'
import { richText } from '#domain/document/rich-text'
import type { Document, Paragraph } from '#domain/document/types'
import { formatFieldOp, splitParagraphOp, splitParagraphsAt } from './builders'
import { applyCompareViewEdit } from './compare-view'
import { applyOps } from './compile'
import { orderOpsFor } from './order-ops'
import type { ParagraphOp } from './types'

const order = ['document', 'order']
const paragraph = (id: string, text: string, fields: Partial<Paragraph> = {}): Paragraph => ({
  id,
  kind: 'action',
  content: richText(text),
  ...fields,
})

const script = (...paragraphs: Paragraph[]): { document: Document } => ({
  document: { paragraphs: Object.fromEntries(paragraphs.map((p) => [p.id, p])), order: paragraphs.map(({ id }) => id) },
})

test('a paragraph is cut in two of its kind; behind an image plain text begins', () => {
  const image = paragraph('a', 'abcd', { kind: 'image' })
  const op = splitParagraphOp(order, image, 1, { color: 'red' })
  const { document } = applyOps(script(image), [op])
  expect(document.order.map((id) => document.paragraphs[id])).toMatchObject([
    { kind: 'image', content: { text: 'a' } },
    { kind: 'general', content: { text: 'bcd' }, color: 'red' },
  ])
})

test('a page that begins inside a paragraph gets one of its own', () => {
  const state = script(paragraph('a', 'abcd'), paragraph('b', 'ef'))
  const [cuts, ops] = splitParagraphsAt(state, order, [
    { id: 'a', offset: 1, pageLabel: '2' },
    { id: 'b', offset: 0, pageLabel: '3' },
  ])
  expect(ops).toHaveLength(1)
  expect(applyOps(state, ops).document.paragraphs[cuts.a!.splitInto!]).toMatchObject({
    content: { text: 'cd' },
    lockedPage: '2',
    splitFrom: 'a',
  })
  expect(cuts.b).toEqual({ id: 'b', offset: 0, pageLabel: '3' })
})

test("an element's marks are written over its text once", () => {
  const bold = { b: true } as const
  const { ops } = formatFieldOp(paragraph('a', 'ab'), 'content', bold)!
  const after = applyOps(script(paragraph('a', 'ab')), ops)
  expect(after.document.paragraphs.a!.content).toEqual(richText('ab', [{ start: 0, end: 2, attrs: bold }]))
  expect(formatFieldOp(after.document.paragraphs.a!, 'content', bold)).toBeUndefined()
  expect(formatFieldOp(paragraph('a', ''), 'content', bold)).toBeUndefined()
})

test('edits of a compared text keep its change marks', () => {
  const del = { del: true } as const
  const ins = { ins: true } as const
  // "ab" and "ef" are old, "cd" was deleted, "XY" is new: one reads "abXYef".
  const compared = paragraph('a', 'abcdXYef', {
    content: richText('abcdXYef', [
      { start: 2, end: 4, attrs: del },
      { start: 4, end: 6, attrs: ins },
    ]),
  })
  const edited = (op: Parameters<typeof applyCompareViewEdit>[0][number], isHistory = false) =>
    applyCompareViewEdit([op], compared, { isHistory }).content
  expect(edited({ pos: 2, insert: 'n' })).toEqual(
    richText('abcdnXYef', [
      { start: 2, end: 4, attrs: del },
      { start: 4, end: 7, attrs: ins },
    ]),
  )
  expect(edited({ pos: 1, delete: 'bXYe' })).toEqual(richText('abcdef', [{ start: 1, end: 5, attrs: del }]))
  expect(edited({ pos: 2, insert: 'cd' }, true)).toEqual(richText('abcdXYef', [{ start: 4, end: 6, attrs: ins }]))
  const added = { ...compared, ins: true } as const
  expect(applyCompareViewEdit([{ pos: 0, delete: 'ab' }], added).content!.text).toBe('cdXYef')
})

test('changes of the script are carried over to another order that holds the same paragraphs', () => {
  const state = script(paragraph('a', 'a'), paragraph('b', 'b', { ins: true }), paragraph('c', 'c'))
  const list = ['document', 'outline', 'beats']
  const added = paragraph('x', 'x')
  const ops: ParagraphOp[] = [
    ['insert-paragraphs-after', { after: 'a', paragraphs: [added] }],
    ['insert-paragraphs-after', { after: 'c', paragraphs: [paragraph('y', 'y')] }],
    ['remove-paragraphs-after', { paragraphs: [state.document.paragraphs.a!, state.document.paragraphs.b!] }],
  ]
  const both = new Set(['a', 'b'])
  const insert = { path: list, after: 'a', items: ['x'] }
  const removals = ['a', 'b'].map((id) => ({ path: list, remove: id }))
  expect(orderOpsFor(state, list, ops, both)).toEqual([insert, ...removals])
  expect(orderOpsFor(state, list, ops, both, { tracksChanges: true })).toEqual([insert, removals[1]])
})

import { expect, test } from 'vitest'
import { type Document, newParagraph } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import type { AppDb } from '#page/core'
import { bringBackOps, takenText } from './taken-text'

const line = (id: string) => newParagraph('action', { withId: id, content: { text: `Line ${id}.` } })
const lines = ['a', 'b', 'c', 'd'].map(line)
const document: Document = {
  paragraphs: Object.fromEntries(lines.map((paragraph) => [paragraph.id, paragraph])),
  order: lines.map(({ id }) => id),
}
const before = { document, ui: {} } as AppDb

const removal = (after: string, ...ids: string[]): ParagraphOp => [
  'remove-paragraphs-after',
  { after, paragraphs: ids.map((id) => document.paragraphs[id]!) },
]

const stashItem = { id: 'item', kind: 'stash-item', order: [] }
const halves = ['Line', 'c.'].map((text, index) =>
  newParagraph('action', { withId: `c${index + 1}`, content: { text } }),
)
const goesOn = [{ id: 'c', field: 'content', toId: 'c1', toField: 'content', toPos: 0 }]

test.each<[what: string, written: string[], ops: ParagraphOp[], order: string[]]>([
  ['what is being written comes back to its place', ['c'], [removal('a', 'b', 'c')], ['a', 'c', 'd']],
  ['several stay in their order', ['b', 'c'], [removal('a', 'b', 'c', 'd')], ['a', 'b', 'c']],
  [
    'what is moved to the stash comes back, too',
    ['c'],
    [
      ['insert-paragraphs-after', { orderPath: ['document', 'stash'], paragraphs: [stashItem] }],
      ['paragraphs/move', { ids: ['b', 'c'], toPath: ['document', 'paragraphs', 'item', 'order'] }],
    ],
    ['a', 'c', 'd'],
  ],
  ['what nobody writes in is gone', ['a'], [removal('a', 'b', 'c')], ['a', 'd']],
  [
    'words that the same edit puts elsewhere are there once',
    ['c'],
    [
      removal('b', 'c'),
      ['insert-paragraphs-after', { after: 'b', paragraphs: [{ ...line('c'), id: 'new', kind: 'dialogue' }] }],
    ],
    ['a', 'b', 'new', 'd'],
  ],
  [
    'words that go on in several paragraphs are there once',
    ['c'],
    [
      ['remove-paragraphs-after', { after: 'b', paragraphs: [document.paragraphs.c!], goesOn }],
      ['insert-paragraphs-after', { after: 'b', paragraphs: halves }],
    ],
    ['a', 'b', 'c1', 'c2', 'd'],
  ],
])('%s', (_what, written, ops, order) => {
  const now = { ...before, ...applyOps({ document }, ops) } as AppDb
  const back = bringBackOps(takenText(before, now, new Set(written), ops))
  expect(applyOps({ document: now.document! }, back).document.order).toEqual(order)
})

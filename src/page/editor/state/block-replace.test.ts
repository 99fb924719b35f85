import { expect, test } from 'vitest'
import { type Document, mainOrder, newParagraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import type { AppDb } from '#page/core'
import { testState } from '#page/core/testing/page'
import { blockReplacement } from './block-replace'

const texts = ['Int. Hall', 'Rain falls.', 'Ines', 'It is late.', 'She waits.']
const kinds = ['scene', 'action', 'character', 'dialogue', 'action']

/** Five paragraphs, selected from one place to another: [paragraph, offset]. */
function selected(anchor: [number, number], head: [number, number]): AppDb {
  const paragraphs = texts.map((text, index) => newParagraph(kinds[index]!, { withId: `p${index}`, content: { text } }))
  const document: Document = {
    paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
    order: paragraphs.map(({ id }) => id),
  }
  const place = ([index, offset]: [number, number]) => ({ paragraphId: `p${index}`, offset })
  const blockSelection = { active: true, orderPath: mainOrder, anchor: place(anchor), head: place(head) }
  return testState({ document, ui: { blockSelection } })
}

test('a letter over everything leaves no empty line', () => {
  const db = selected([0, 0], [4, 10])
  const { paragraphs } = db.document!
  const empty = { ...paragraphs['p4']!, content: { text: '' } }
  const withEmptyEnd: AppDb = { ...db, document: { ...db.document!, paragraphs: { ...paragraphs, p4: empty } } }
  const all = {
    ...withEmptyEnd,
    ui: { blockSelection: { ...db.ui.blockSelection!, head: { paragraphId: 'p4', offset: 0 } } },
  }
  const { docOps } = blockReplacement({ db: all as AppDb, newId: () => 'new' }, { text: 'x' })!
  expect(applyOps(all, docOps).document?.order).toEqual(['new'])
})

test.each([
  [
    'whole paragraphs by Backspace',
    [1, 0],
    [2, 4],
    { backwards: true },
    ['Int. Hall', 'It is late.', 'She waits.'],
    ['p0', 'end'],
  ],
  ['whole paragraphs by Delete', [1, 0], [2, 4], {}, ['Int. Hall', 'It is late.', 'She waits.'], ['p3', 0]],
  ['from the middle of one to the middle of another', [1, 5], [4, 4], {}, ['Int. Hall', 'Rain waits.'], ['p1', 5]],
  ['the same, selected upwards', [4, 4], [1, 5], {}, ['Int. Hall', 'Rain waits.'], ['p1', 5]],
  ['a letter typed over that', [1, 5], [4, 4], { text: 'x' }, ['Int. Hall', 'Rain xwaits.'], ['p1', 6]],
  [
    'a letter over whole paragraphs',
    [1, 0],
    [2, 4],
    { text: 'x' },
    ['Int. Hall', 'x', 'It is late.', 'She waits.'],
    ['new', 'end'],
  ],
  ['everything', [0, 0], [4, 10], {}, [''], ['new', 'end']],
  [
    'from an end of a paragraph over the next one',
    [1, 11],
    [2, 4],
    { backwards: true },
    ['Int. Hall', 'Rain falls.', 'It is late.', 'She waits.'],
    ['p1', 'end'],
  ],
] as const)('%s', (_what, anchor, head, replacement, left, caret) => {
  const db = selected([...anchor], [...head])
  const result = blockReplacement({ db, newId: () => 'new' }, replacement)!
  const { document } = applyOps(db, result.docOps)
  expect(document?.order.map((id) => document.paragraphs[id]?.content?.text)).toEqual(left)
  expect([result.caret.paragraphId, result.caret.offset]).toEqual(caret)
})

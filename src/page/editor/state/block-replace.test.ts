import { expect, test } from 'vitest'
import { type Document, mainOrder, newParagraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import type { AppDb } from '#page/core'
import { testState } from '#page/core/testing/page'
import { blockReplacement } from './block-replace'

const texts = ['Int. Hall', 'Rain falls.', 'Ines', 'It is late.', 'She waits.']
const kinds = ['scene', 'action', 'character', 'dialogue', 'action']

/** Five paragraphs, selected from one place to another: [paragraph, offset]. One of them may be empty. */
function selected(anchor: [number, number], head: [number, number], empty?: number): AppDb {
  const paragraphs = texts.map((text, index) =>
    newParagraph(kinds[index]!, { withId: `p${index}`, content: { text: index === empty ? '' : text } }),
  )
  const document: Document = {
    paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
    order: paragraphs.map(({ id }) => id),
  }
  const place = ([index, offset]: [number, number]) => ({ paragraphId: `p${index}`, offset })
  const blockSelection = { active: true, orderPath: mainOrder, anchor: place(anchor), head: place(head) }
  return testState({ document, ui: { blockSelection } })
}

test('a letter over everything leaves no empty line', () => {
  const all = selected([0, 0], [4, 0], 4)
  const { docOps } = blockReplacement({ db: all, newId: () => 'new' }, { text: 'x' })!
  expect(applyOps(all, docOps).document?.order).toEqual(['new'])
})

test.each([
  ['over the next one, it is written over, too', [4, 10], ['p0', 'p1', 'p2', 'new']],
  ['into the next one, its place is taken by what is left', [4, 4], ['p0', 'p1', 'p2', 'p4']],
] as const)('from an empty line %s', (_what, head, left) => {
  const db = selected([3, 0], [...head], 3)
  const { docOps } = blockReplacement({ db, newId: () => 'new' }, { text: 'x' })!
  expect(applyOps(db, docOps).document?.order).toEqual(left)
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

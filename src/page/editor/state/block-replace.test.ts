/*
 * Checks what replacing a selection over several paragraphs leaves behind. A state is built with
 * the selection in it, `blockReplacement` turns it into operations and a caret, and `applyOps`
 * carries these out, so that the expectations are about the resulting document and not about the
 * list of operations. The first tests use five plain paragraphs, the last one a paragraph with two
 * columns between two plain ones.
 */
import { expect, test } from 'vitest'
import { type Document, mainOrder, newDocument, newParagraph, type Paragraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import type { AppDb } from '#page/core'
import { testState } from '#page/core/testing/page'
import { blockReplacement } from './block-replace'

const texts = ['Int. Hall', 'Rain falls.', 'Ines', 'It is late.', 'She waits.']
const kinds = ['scene', 'action', 'character', 'dialogue', 'action']

/** Five paragraphs, selected from one place to another: [paragraph, offset]. One of them may be empty. */
function selected(anchor: [number, number], head: [number, number], empty?: number): AppDb {
  // The ids follow the index, so expected orders can be read as places; `new` is what a
  // replacement adds.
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

// The last paragraph is empty, so no character of it is selected. It still has to count as whole:
// left standing, it would follow `new` as an empty line.
test('a letter over everything leaves no empty line', () => {
  const all = selected([0, 0], [4, 0], 4)
  const { docOps } = blockReplacement({ db: all, newId: () => 'new' }, { text: 'x' })!
  expect(applyOps(all, docOps).document?.order).toEqual(['new'])
})

// Offset 10 is the end of “She waits.”, so both paragraphs go and `new` comes after `p2`. Offset 4
// leaves “waits.”, and the letter goes into `p4` itself, with no paragraph added.
test.each([
  ['over the next one, it is written over, too', [4, 10], ['p0', 'p1', 'p2', 'new']],
  ['into the next one, its place is taken by what is left', [4, 4], ['p0', 'p1', 'p2', 'p4']],
] as const)('from an empty line %s', (_what, head, left) => {
  const db = selected([3, 0], [...head], 3)
  const { docOps } = blockReplacement({ db, newId: () => 'new' }, { text: 'x' })!
  expect(applyOps(db, docOps).document?.order).toEqual(left)
})

// Two partly selected ends are merged into the first: “Rain ” and “waits.” become one text with
// the caret at 5, or at 6 behind a typed letter. Where whole paragraphs go and nothing is typed,
// the caret takes the side of the key: the end of `p0` for Backspace, the start of `p3` for
// Delete. If nothing at all would remain, an empty paragraph is added to hold the caret.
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

const none = { text: '' }
const ann = { character: { text: 'ANN' }, content: { text: 'Late.' } }
const bob = { rightCharacter: { text: 'BOB' }, rightContent: { text: 'No.' } }
const [noAnn, noBob] = [
  { character: none, content: none },
  { rightCharacter: none, rightContent: none },
]

// The columns are read as left name, left speech, right name, right speech. The paragraph goes as
// soon as the selection covers some text in it, even if that is one side alone; it stays when the
// covered stretch is empty, as when the left side has no text or the offset 9 lies past the end of
// “No.”.
test.each([
  ['the end of the left speech', 'down', { field: 'content', offset: 5 }, true],
  ['the end of the left name', 'down', { field: 'character', offset: 3 }, true],
  ['the end of the right speech', 'down', { field: 'rightContent', offset: 3 }, false],
  ['an end that undo has shortened', 'down', { field: 'rightContent', offset: 9 }, false],
  ['the start of the right speech', 'up', { field: 'rightContent', offset: 0 }, true],
  ['the start of the right name', 'up', { field: 'rightCharacter', offset: 0 }, true],
  ['the start of the left speech', 'up', { field: 'content', offset: 0 }, true],
  ['the start of the left name', 'up', { field: 'character', offset: 0 }, false],
  ['a step to the front of both', 'up', { offset: 0 }, false],
  [
    'the start of the right speech, the left one being empty,',
    'up',
    { field: 'rightCharacter', offset: 0 },
    false,
    noAnn,
  ],
  ['the empty right speech', 'down', { field: 'rightCharacter', offset: 0 }, false, noBob],
] as const)(
  'between %s and the line %s there: both speeches or nothing of them',
  (_what, way, place, isTaken, fields?: Partial<Paragraph>) => {
    const document = newDocument('velmorapro', [
      newParagraph('action', { withId: 'up', content: { text: 'Rain.' } }),
      newParagraph('dual', { withId: 'dual', ...ann, ...bob, ...fields }),
      newParagraph('action', { withId: 'down', content: { text: 'Wind.' } }),
    ])
    // The anchor is in the columns both ways, so going up the selection is made backwards.
    const [anchor, head] = [
      { paragraphId: 'dual', ...place },
      { paragraphId: way, offset: 2 },
    ]
    const db = testState({ document, ui: { blockSelection: { active: true, orderPath: mainOrder, anchor, head } } })
    const after = applyOps(db, blockReplacement({ db, newId: () => 'new' }, {})!.docOps).document!
    expect(after.order).toEqual(isTaken ? ['up', 'down'] : ['up', 'dual', 'down'])
    if (!isTaken) expect(after.paragraphs['dual']).toEqual(document.paragraphs['dual'])
    // The plain neighbour loses its selected part in either case: “Rain.” from 2 on, “Wind.” up to
    // 2. It is not merged with a paragraph that has columns.
    expect(after.paragraphs[way]?.content?.text).toBe(way === 'up' ? 'Ra' : 'nd.')
  },
)

/*
 * Runs the stash operations on one five-paragraph script and compares the texts, orders and beats
 * that come out. A helper turns two places into selected parts, asks for the operations and
 * applies them, and hands back the item together with the new state. The tests then go on from
 * that state: they undo the stashing, return the item, or delete it. States are built afresh for
 * each case, and fixed ids let the expectations name paragraphs directly.
 */
import { expect, test } from 'vitest'
import {
  childOrder,
  type DocumentState,
  mainOrder,
  newParagraph,
  type OrderPath,
  orderIds,
  paragraphsOfOrder,
} from '#domain/document'
import { applyOps, completeOps, invertOps } from '#domain/operations'
import { canReturnStash, deleteStashOps, stashSelectionOps, unstashOps } from './stash'
import { stashOrder } from './stashed'

/**
 * Paired by index with the kinds below, so the paragraph at index n gets the id "pn". The offsets
 * in the tables count characters of these texts.
 */
const texts = ['Int. Hall', 'Rain falls.', 'Ines', 'It is late.', 'She waits.']
const kinds = ['scene', 'action', 'character', 'dialogue', 'action']

function script(): DocumentState {
  const paragraphs = texts.map((text, index) => newParagraph(kinds[index]!, { withId: `p${index}`, content: { text } }))
  return {
    document: {
      paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
      order: paragraphs.map(({ id }) => id),
    },
  }
}

/** Stashes what is selected between two places: [paragraph, offset]. */
function stash(state: DocumentState, from: [number, number], to: [number, number]) {
  // The end is inclusive, hence the + 1: places 1 to 3 select p1, p2 and p3.
  const parts = paragraphsOfOrder(state)
    .slice(from[0], to[0] + 1)
    .map((paragraph, index) => {
      const { length } = paragraph.content!.text
      const start = index === 0 ? from[1] : 0
      const end = index === to[0] - from[0] ? to[1] : length
      // From [1, 5] to [3, 6] the spans are 5–11, 0–4 and 0–6. Only "Ines" is covered from end to
      // end, so it moves as a paragraph, while the other two are cut.
      return { paragraph, spans: [{ field: 'content', start, end }], isWhole: start === 0 && end === length }
    })
  // The result is undefined when no text is selected, so a case here has to select some. The
  // callback is used only when nothing is left in the order to hold the caret.
  const done = stashSelectionOps(state, { orderPath: mainOrder, parts }, { withId: 'item' }, () =>
    newParagraph('action', { withId: 'new' }),
  )!
  return { ...done, state: applyOps(state, done.ops) }
}

const written = (state: DocumentState, orderPath: OrderPath = mainOrder) =>
  paragraphsOfOrder(state, orderPath).map(({ content }) => content?.text)

// Each row gives the two places, the texts left, the texts kept, the item's previousId and the
// caret. With neighbours cut at 5 and 2, "Rain " and "es" merge into p1, and the caret stays at
// the seam, offset 5.
test.each([
  [
    'whole paragraphs',
    [1, 0],
    [2, 4],
    ['Int. Hall', 'It is late.', 'She waits.'],
    ['Rain falls.', 'Ines'],
    'p0',
    ['p3', 0],
  ],
  [
    'a part of one',
    [1, 5],
    [1, 10],
    ['Int. Hall', 'Rain .', 'Ines', 'It is late.', 'She waits.'],
    ['falls'],
    'p1',
    ['p1', 5],
  ],
  [
    'from the middle of one to the middle of another',
    [1, 5],
    [3, 6],
    ['Int. Hall', 'Rain late.', 'She waits.'],
    ['falls.', 'Ines', 'It is '],
    'p1',
    ['p1', 5],
  ],
  [
    'parts of two neighbours',
    [1, 5],
    [2, 2],
    ['Int. Hall', 'Rain es', 'It is late.', 'She waits.'],
    ['falls.', 'In'],
    'p1',
    ['p1', 5],
  ],
  [
    'the beginning of the script',
    [0, 0],
    [1, 5],
    ['falls.', 'Ines', 'It is late.', 'She waits.'],
    ['Int. Hall', 'Rain '],
    '',
    ['p1', 0],
  ],
  ['everything', [0, 0], [4, 10], [''], texts, '', ['new', 0]],
] as const)(
  'stashing %s leaves the rest, and keeps what was taken in its order',
  (_what, from, to, left, kept, place, caret) => {
    const before = script()
    const { state, item, ops, ...result } = stash(before, [...from], [...to])
    expect(written(state)).toEqual(left)
    expect(written(state, childOrder('item'))).toEqual(kept)
    expect(orderIds(state, stashOrder)).toEqual(['item'])
    expect([item.previousId, result.caret]).toEqual([
      place,
      { paragraphId: caret[0], field: 'content', offset: caret[1] },
    ])
    // The operations are completed against the state before the stashing, the one they were made
    // for, and their inverse has to bring back each text.
    expect(written(applyOps(state, invertOps(completeOps(before, ops))))).toEqual(texts)
  },
)

test('what was stashed returns to its place, and its item is gone', () => {
  const { state } = stash(script(), [0, 0], [2, 4])
  const item = state.document!.paragraphs['item']!
  expect(canReturnStash(state, item)).toBe(true)
  // This item came from the front, so its previousId is the empty text. It becomes undefined here,
  // and the move then names no paragraph to stand behind.
  const returned = applyOps(state, unstashOps(state, item, mainOrder, item.previousId || undefined))
  expect(written(returned)).toEqual(texts)
  expect(Object.keys(returned.document!.paragraphs)).toHaveLength(texts.length)
})

// p1 begins the beat and is stashed with p2; the second column sets beats while they are away. The
// returning p1 takes the beat back only if the first beat begun behind p0 is the same one. In the
// last row that is "other" at p3, so p1 gives up its own.
test.each([
  ['went on behind it returns with its paragraph', { p3: 'beat' }, ['p1 beat']],
  ['begins before it by now stays there', { p0: 'beat' }, ['p0 beat']],
  ['begins behind another one by now stays there', { p3: 'other', p4: 'beat' }, ['p3 other', 'p4 beat']],
])('a beat that %s', (_what, begins, expected) => {
  const begin = (state: DocumentState, beats: Record<string, string>) =>
    applyOps(
      state,
      Object.entries(beats).map(([id, beatId]) => ['set-fields', { id, old: {}, new: { beatId } }]),
    )
  const { state } = stash(begin(script(), { p1: 'beat' }), [1, 0], [2, 4])
  const meanwhile = begin(state, begins)
  const returned = applyOps(meanwhile, unstashOps(meanwhile, meanwhile.document!.paragraphs['item']!, mainOrder, 'p0'))
  expect(paragraphsOfOrder(returned).flatMap(({ id, beatId }) => (beatId ? `${id} ${beatId}` : []))).toEqual(expected)
})

test('an item is deleted with all that it holds', () => {
  const { state } = stash(script(), [1, 0], [2, 4])
  const { document } = applyOps(state, deleteStashOps(state, state.document!.paragraphs['item']!))
  // Looks at the paragraph record and not just the orders: p1, p2 and the item itself must be gone
  // from it.
  expect([document?.stash, Object.keys(document?.paragraphs ?? {})]).toEqual([[], ['p0', 'p3', 'p4']])
})

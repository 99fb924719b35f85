/*
 * Checks that a comment finds its words again after edits to a document of two paragraphs. Small
 * helpers build the copy that was commented on and the operations; `found` applies these batch by
 * batch, gathers the text moves beside them and puts the resulting place into words for the table
 * to compare. The last test calls `findAnchor` directly, with a lookup of its own.
 */
import { expect, test } from 'vitest'
import { mainOrder, newDocument, newParagraph } from '#domain/document'
import { applyOps, completeOps, invertOps, type ParagraphOp, splitParagraphOp, type TextOp } from '#domain/operations'
import { type AnchorCopy, anchorText, findAnchor, movedTexts, reachedFrom, type TextMoves, withMoves } from './anchors'

const paragraph = (id: string, text: string) => newParagraph('action', { withId: id, content: { text } })
const [gauge, harbour] = [
  paragraph('a', 'A tide gauge. White board, weed up to the four-metre mark. It is dry.'),
  paragraph('b', 'The harbour is empty. Boats lie on their sides in the mud.'),
]
const start = { document: newDocument('velmorapro', [gauge, harbour]) }

/**
 * Without words the copy has no highlight and so means the whole paragraph, which `findAnchor`
 * keeps even when all of it is rewritten. With words, their first occurrence is highlighted.
 */
function on({ id, content }: typeof gauge, words?: string): AnchorCopy {
  const { text } = content!
  if (words === undefined) return { id, content: { text } }
  const from = text.indexOf(words)
  return { id, content: { text, ranges: [{ start: from, end: from + words.length, attrs: { highlight: 'true' } }] } }
}

const change = (id: string, ...textOps: TextOp[]): ParagraphOp => ['change-content', { id, textOps }]
/**
 * The position is counted in the text as it was at the start, so an earlier edit in the same case
 * must not shift what stands before these words.
 */
const remove = ({ id, content }: typeof gauge, words: string) =>
  change(id, { pos: content!.text.indexOf(words), delete: words })
const cut = (target: typeof gauge, before: string) =>
  splitParagraphOp(mainOrder, target, target.content!.text.indexOf(before))
/**
 * The text goes behind the full original text of `gauge`, so this fits only while that paragraph
 * still has its first length.
 */
const joined = (secondParagraph: typeof gauge): ParagraphOp => {
  const joinPos = gauge.content!.text.length
  const joinOps = [{ pos: joinPos, insert: secondParagraph.content!.text }]
  return ['merge', { target: 'a', secondParagraph, joinPos, joinOps }]
}
const join = joined(harbour)

/** What is commented on after the edits, as "paragraph: words"; new paragraphs are called "new". */
function found(copy: AnchorCopy, edits: readonly (readonly ParagraphOp[])[]): string {
  let state = start
  let moves: TextMoves = new Map()
  for (const ops of edits) {
    state = applyOps(state, ops)
    // Moves add up over all batches and are not taken back by an undo; more candidates do no harm,
    // since the one with the most letters left wins.
    moves = withMoves(moves, ops.flatMap(movedTexts))
  }
  const { paragraphs } = state.document
  const place = findAnchor(copy, reachedFrom(copy.id, moves), (id) => paragraphs[id])
  if (!place) return 'gone'
  // Paragraphs made by a cut get ids that the table can't know beforehand.
  const name = place.paragraphId in start.document.paragraphs ? place.paragraphId : 'new'
  return `${name}: ${paragraphs[place.paragraphId]!.content!.text.slice(place.start, place.end)}`
}

const mark = on(gauge, 'four-metre mark')
const whole = on(harbour)
/**
 * An edit and its undoing, as two batches. The inverse is worked out from `start`, so the edit has
 * to be the first one of its case.
 */
const both = (ops: readonly ParagraphOp[]) => [ops, invertOps(completeOps(start, ops))]

// A quarter of the letters must be left. "four-metre mark" has 14 characters without the space, so
// 3.5 are needed, and "metre mark" still has 9. In the case of the line that somebody else had
// cut, the cut leads from `b` to the new paragraph and the join links `a` and `b` both ways, so
// the search from `a` gets to "Boats" by way of `b`. "Rain." keeps too little of the old line and
// is found only because the comment was on the whole paragraph.
test.each<[what: string, copy: AnchorCopy, edits: readonly (readonly ParagraphOp[])[], expected: string]>([
  ['text before it', mark, [[change('a', { pos: 0, insert: 'Dawn. ' })]], 'a: four-metre mark'],
  ['an edit inside it', mark, [[remove(gauge, 'four-')]], 'a: metre mark'],
  ['its words are deleted', mark, [[remove(gauge, 'four-metre mark')]], 'gone'],
  ['and come back', mark, both([remove(gauge, 'four-metre mark')]), 'a: four-metre mark'],
  ['its line is cut before it', mark, [[cut(gauge, 'weed')]], 'new: four-metre mark'],
  ['its line is cut behind it', mark, [[cut(gauge, 'It is')]], 'a: four-metre mark'],
  ['the cut is undone', mark, both([cut(gauge, 'weed')]), 'a: four-metre mark'],
  ['its line joins the one before', on(harbour, 'Boats'), [[join]], 'a: Boats'],
  ['the join is undone', on(harbour, 'Boats'), both([join]), 'b: Boats'],
  ['it joins and is cut off elsewhere', whole, [[join], [remove(gauge, 'A tide ')]], `a: ${harbour.content!.text}`],
  [
    'in a joined line, of which somebody else had cut it off before',
    on(paragraph('a', gauge.content!.text + harbour.content!.text), 'Boats'),
    [[cut(harbour, 'Boats')], [joined(paragraph('b', 'The harbour is empty. '))]],
    'new: Boats',
  ],
  [
    'a new line is begun above a line with a comment',
    whole,
    [[cut(harbour, 'The harbour')], [change('b', { pos: 0, insert: 'The phone rings.' })]],
    `new: ${harbour.content!.text}`,
  ],
  [
    'a whole line is written anew',
    whole,
    [[remove(harbour, harbour.content!.text), change('b', { pos: 0, insert: 'Rain.' })]],
    'b: Rain.',
  ],
  ['a whole line is emptied', whole, [[remove(harbour, harbour.content!.text)]], 'gone'],
  ['its line is removed', mark, [[['remove-paragraphs-after', { paragraphs: [gauge] }]]], 'gone'],
  ['and put back', mark, both([['remove-paragraphs-after', { paragraphs: [gauge] }]]), 'a: four-metre mark'],
])('an anchor keeps to its words: %s', (_what, copy, edits, expected) => {
  expect(found(copy, edits)).toBe(expected)
})

test('the same words elsewhere in the script are not what was commented on', () => {
  const yes = paragraph('c', 'Yes.')
  const copy = on(yes)
  expect(anchorText(copy)).toBe('Yes.')
  // The lookup knows `d`, but only candidates and the paragraph of the copy itself are asked for,
  // and `c` is gone.
  expect(findAnchor(copy, ['c'], (id) => (id === 'd' ? paragraph('d', 'Yes.') : undefined))).toBeUndefined()
})

/*
 * Checks the tree of notes and what depends on it: moving, deleting, undoing, keeping titles,
 * counting references and export to Fountain. The notes lie in one flat list and name their
 * owners, so a test builds that list with notes(), applies operations and compares what tree()
 * draws, one dash for each level. Operations that are to be undone go through completeOps before
 * they are applied, and the same completed ones are then inverted.
 */
import { expect, test } from 'vitest'
import { childOrder, type DocumentState, newParagraph, paragraphById, paragraphsOfOrder } from '#domain/document'
import { addFootnoteOps } from '#domain/edits'
import { documentToFountain } from '#domain/exchange'
import { applyOps, completeOps, invertOps, type ParagraphOp } from '#domain/operations'
import {
  addNoteOps,
  citingFootnote,
  deleteNoteOps,
  keepTitlesOps,
  moveNoteOps,
  newNote,
  noteDisplayTitle,
  noteReferences,
  noteStep,
  notesOrder,
  noteTree,
} from '.'

/** "road > toll, office": notes by name, a comma ends the list of those inside. */
function notes(...plan: readonly (readonly [id: string, parentId?: string])[]): DocumentState {
  const scene = newParagraph('scene', { withId: 's', content: { text: 'INT. HALL' } })
  const empty: DocumentState = { document: { paragraphs: { s: scene }, order: ['s'] } }
  // Each note is added to the state that the one before it left, so the plan's order is the order
  // of the list. An owner may come later in the plan or not exist at all.
  return plan.reduce(
    (state, [withId, parentId]) =>
      applyOps(
        state,
        addNoteOps(state, newNote({ withId, title: { text: withId }, ...(parentId && { parentId }) }), {
          texts: [newParagraph('general', { withId: `${withId}-text` })],
        }),
      ),
    empty,
  )
}

const tree = (state: DocumentState) =>
  noteTree(paragraphsOfOrder(state, notesOrder)).map(({ id, level }) => `${'-'.repeat(level)}${id}`)

/**
 * The list runs road, toll, office, sermon, pencil; the tree differs from it, as sermon is drawn
 * under road, before office.
 */
const known = () => notes(['road'], ['toll', 'road'], ['office'], ['sermon', 'road'], ['pencil', 'office'])

test('notes stand under the one that they belong to', () => {
  expect(tree(known())).toEqual(['road', '-toll', '-sermon', 'office', '-pencil'])
})

test('notes that two people have put into each other are all there, the first one on top, where it was', () => {
  const state = notes(['a', 'b'], ['b', 'a'], ['c', 'gone'], ['d', 'd'])
  expect(tree(state)).toEqual(['a', '-b', 'c', 'd'])
  // The step also clears the owner that a still names. The list is now b, c, a, d, so with that
  // owner kept b would be the first of the two and come out on top.
  const past = applyOps(state, moveNoteOps(state, 'a', noteStep(state, 'a', 'down')!))
  expect(tree(past)).toEqual(['c', 'a', '-b', 'd'])
})

// Office already follows toll in the list, so the first row changes only its owner. In the second
// only office is moved, and pencil follows because it names office. The last row yields no
// operations, since toll is within road's own branch.
test.each([
  ['behind another', 'office', 'after', 'toll', ['road', '-toll', '-office', '--pencil', '-sermon']],
  ['in front of all', 'office', 'before', 'road', ['office', '-pencil', 'road', '-toll', '-sermon']],
  ['into another', 'toll', 'inside', 'office', ['road', '-sermon', 'office', '-pencil', '-toll']],
  ['not into itself', 'road', 'inside', 'toll', ['road', '-toll', '-sermon', 'office', '-pencil']],
] as const)('a note moves with its own notes: %s', (_name, id, side, targetId, expected) => {
  const state = known()
  const ops = completeOps(state, moveNoteOps(state, id, { side, targetId }))
  const moved = applyOps(state, ops)
  expect(tree(moved)).toEqual(expected)
  expect(tree(applyOps(moved, invertOps(ops)))).toEqual(tree(state))
})

// Toll is the first under road, so "up" finds no neighbour and gives no place. "In" takes the
// neighbour above as the new owner, and office lands behind road's last note, sermon.
test.each([
  ['sermon', 'up', ['road', '-sermon', '-toll', 'office', '-pencil']],
  ['toll', 'down', ['road', '-sermon', '-toll', 'office', '-pencil']],
  ['toll', 'up', ['road', '-toll', '-sermon', 'office', '-pencil']],
  ['office', 'in', ['road', '-toll', '-sermon', '-office', '--pencil']],
  ['toll', 'out', ['road', '-sermon', 'toll', 'office', '-pencil']],
] as const)('by keys: %s goes %s', (id, step, expected) => {
  const state = known()
  const place = noteStep(state, id, step)
  expect(tree(place ? applyOps(state, moveNoteOps(state, id, place)) : state)).toEqual(expected)
})

test('a note goes with its text and its own notes, and undo brings all of it back', () => {
  const state = known()
  const ops = completeOps(state, deleteNoteOps(state, 'road'))
  const left = applyOps(state, ops)
  expect(tree(left)).toEqual(['office', '-pencil'])
  // The table of paragraphs is compared too, as a text left behind there would not show in the
  // tree.
  expect(Object.keys(left.document!.paragraphs).sort()).toEqual(['office', 'office-text', 'pencil', 'pencil-text', 's'])
  const back = applyOps(left, invertOps(ops))
  expect(tree(back)).toEqual(tree(state))
  expect(paragraphsOfOrder(back, childOrder('toll')).map(({ id }) => id)).toEqual(['toll-text'])
})

test('a note that is called by what it was written about keeps that as its title when that goes', () => {
  const note = (id: string, title = '') => newNote({ withId: id, title: { text: title }, cardId: 's' })
  const state = ['Own', ''].reduce(
    (before, title) => applyOps(before, addNoteOps(before, note(title ? 'own' : 'called', title))),
    notes(),
  )
  const removal: ParagraphOp[] = [['remove-paragraphs-after', { paragraphs: [paragraphById(state, 's')!] }]]
  // The titles are worked out from the state before the removal, where the notes still stand
  // without one.
  const left = applyOps(state, [...removal, ...keepTitlesOps(state, removal)])
  // No linked paragraph is handed over, so only a title stored in the note itself can show.
  const titles = ['own', 'called'].map((id) => noteDisplayTitle(paragraphById(left, id)!))
  expect(titles).toEqual(['Own', 'INT. HALL'])
})

test('what points to a note is counted once a paragraph, and only while it is there', () => {
  const link = (id: string) => ({
    text: 'toll toll',
    ranges: [0, 5].map((start) => ({ start, end: start + 4, attrs: { 'paragraph-link': id } })),
  })
  const state = known()
  const ops: ParagraphOp[] = [
    ['set-fields', { id: 's', old: {}, new: { content: link('toll') } }],
    ['set-fields', { id: 'pencil-text', old: {}, new: { content: link('toll') } }],
    ['set-fields', { id: 'toll-text', old: {}, new: { content: link('s') } }],
  ]
  const linked = applyOps(state, ops)
  // The scene links to toll twice and is named once. The link to the scene is left out because
  // that is no note. The scene comes before pencil-text because the script is read before the
  // texts of the notes.
  expect(noteReferences(linked.document!)).toEqual({ toll: ['s', 'pencil-text'] })
  // A footnote counts while the text has its number.
  const footnote = citingFootnote('f', { sourceId: 'toll' })
  const noted = applyOps(linked, addFootnoteOps(linked, footnote, { paragraphId: 's', offset: 0 }))
  // Only the sign in the scene is deleted; the operation doesn't touch the footnote, which drops
  // out because it has no number any more.
  const lost = applyOps(noted, [['change-content', { id: 's', textOps: [{ pos: 0, delete: '*' }] }]])
  expect([noted, lost].map(({ document }) => noteReferences(document!)['toll'])).toEqual([
    ['s', 'f', 'pencil-text'],
    ['s', 'pencil-text'],
  ])
})

test('a note goes out with a Fountain file at its place, and the words that lead to it stay words', () => {
  const linked = { text: 'The toll.', ranges: [{ start: 4, end: 8, attrs: { 'paragraph-link': 'toll' } }] }
  const note = newNote({ withId: 'toll', title: { text: 'toll' }, cardId: 'a' })
  const state = notes()
  const action = newParagraph('action', { withId: 'a', content: linked })
  const { document } = applyOps(state, [
    ['insert-paragraphs-after', { after: 's', paragraphs: [action] }],
    ...addNoteOps(state, note, { texts: [newParagraph('general', { content: { text: 'Who took it?' } })] }),
  ])
  // The note is about the action, so it is written in front of that, with its title as the first
  // line inside the brackets.
  expect(documentToFountain(document!, ['notes'])).toBe('INT. HALL\n\n[[toll\nWho took it?]]\n\nThe toll.')
})

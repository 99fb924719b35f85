/*
 * Checks where scenes and sections of prose land when they are dropped beside others or moved by a
 * step, and what becomes of their beats and acts. The tests build a small document and hand the
 * page an analysis whose nodes say which paragraphs belong to a scene; then they send one event
 * and read the resulting order, beats or board.
 */
import { expect, test } from 'vitest'
import { type Document, newParagraph } from '#domain/document'
import { readBoard } from '#domain/outline'
import { testPage } from '#page/core/testing/page'
import { events } from './scene-order'

const script = ['scene a', 'action a1', 'scene b', 'scene c', 'action c1']

type Side = 'before' | 'after'

/** The order of the paragraphs after a scene was dropped beside another one. */
function dropped(sceneId: string, side: Side, targetId: string): readonly string[] {
  // The first word of an entry is the kind and the second the id, so `action a1` becomes an action
  // with the id a1.
  const paragraphs = script.map((text) => {
    const [kind = '', id = ''] = text.split(' ')
    return newParagraph(kind, { withId: id })
  })
  const order = paragraphs.map(({ id }) => id)
  const document: Document = { paragraphs: Object.fromEntries(paragraphs.map((one) => [one.id, one])), order }
  // Ids that share a first letter make up one scene: a owns a and a1, b only itself.
  const nodes = Object.fromEntries(
    ['a', 'b', 'c'].map((id) => [id, { paragraphIds: order.filter((one) => one[0] === id) }]),
  )
  const page = testPage({ events }, { document }, { analysis: { nodes } })
  page.send('place-scene', { sceneId, targetId, side })
  return page.db.document!.order
}

const unchanged = ['a', 'a1', 'b', 'c', 'c1']

// The unchanged cases end early for different reasons: b behind a would follow a1, as it does
// already; a in front of b would follow a1, its own last paragraph; and a scene can't be its own
// target.
test.each<[string, string, Side, string, string[]]>([
  ['down, with its text', 'a', 'after', 'b', ['b', 'a', 'a1', 'c', 'c1']],
  ['up', 'c', 'after', 'a', ['a', 'a1', 'c', 'c1', 'b']],
  ['in front of all', 'c', 'before', 'a', ['c', 'c1', 'a', 'a1', 'b']],
  ['where it is already', 'b', 'after', 'a', unchanged],
  ['in front of the next', 'a', 'before', 'b', unchanged],
  ['behind itself', 'a', 'after', 'a', unchanged],
])('a scene is dropped %s', (_case, sceneId, side, targetId, order) => {
  expect(dropped(sceneId, side, targetId)).toEqual(order)
})

test.each<[string, string, string, string]>([
  ['a section goes with its own ones behind another', 'A', 'B', 'B B1 A A1 A2'],
  ['and behind all that belongs to that, wherever it is dropped there', 'A', 'B1', 'B B1 A A1 A2'],
  ['one below it leads to its new heading', 'A1', 'B', 'A A2 B A1 B1'],
  ['or to its new neighbour', 'A1', 'B1', 'A A2 B B1 A1'],
  ['nothing goes into itself', 'A', 'A2', 'A A1 A2 B B1'],
])('%s', (_case, sceneId, targetId, expected) => {
  // A beat that begins below a heading takes nothing from it.
  const order = ['A', 'A1', 'A2', 'B', 'B1']
  // The length of the id sets the level: A is a heading-1, A1 a heading-2.
  const sections = order.map((id) =>
    newParagraph(`heading-${id.length}`, { withId: id, ...(id === 'A1' && { beatId: 'beat' }) }),
  )
  const document: Document = { paragraphs: Object.fromEntries(sections.map((one) => [one.id, one])), order }
  // A node holds just its own heading, so whatever else moves along was found by the levels of the
  // headings. Seen from A1, the part of B ends before B1, which is as high, and so A1 lands
  // between them.
  const nodes = Object.fromEntries(order.map((id) => [id, { paragraphIds: [id] }]))
  const page = testPage({ events }, { document }, { analysis: { nodes } })
  page.send('place-scene', { sceneId, targetId, side: 'after' })
  expect(page.db.document!.order.join(' ')).toBe(expected)
})

test('a beat goes with its scene, and begins with the first of those that change places in it', () => {
  const scene = (id: string, beatId?: string) => newParagraph('scene', { withId: id, ...(beatId && { beatId }) })
  const order = [scene('a', 'storm'), scene('b'), scene('c', 'calm')]
  const beats = ['storm', 'calm'].map((withId) => newParagraph('outline/beat', { withId }))
  const document: Document = {
    paragraphs: Object.fromEntries([...order, ...beats].map((one) => [one.id, one])),
    order: order.map(({ id }) => id),
  }
  const nodes = Object.fromEntries(document.order.map((id) => [id, { paragraphIds: [id] }]))
  // Gives the new order, with the beat that begins at a scene behind its id, or nothing after the
  // space.
  const placed = (sceneId: string, side: Side, targetId: string) => {
    const page = testPage({ events }, { document }, { analysis: { nodes } })
    page.send('place-scene', { sceneId, targetId, side })
    const { paragraphs, order: next } = page.db.document!
    return next.map((id) => `${id} ${paragraphs[id]?.beatId ?? ''}`)
  }
  expect(placed('a', 'after', 'c')).toEqual(['b ', 'c calm', 'a storm'])
  // The beat storm covers a and b, so b takes it over when a moves behind it; behind c, a has left
  // that stretch and keeps its beat.
  expect(placed('a', 'after', 'b')).toEqual(['b storm', 'a ', 'c calm'])
  expect(placed('b', 'before', 'a')).toEqual(['b storm', 'a ', 'c calm'])
  // c brings a beat of its own, so it doesn't take the one of a, as b does above.
  expect(placed('c', 'before', 'a')).toEqual(['c calm', 'a storm', 'b '])
})

test('one step up or down goes past the next scene, but never past it into another act', () => {
  const ids = ['a', 'b', 'c', 'd']
  const document: Document = {
    paragraphs: Object.fromEntries(
      ids.flatMap((id) => [
        [id, newParagraph('scene', { withId: id, beatId: `beat ${id}` })],
        [`beat ${id}`, newParagraph('outline/beat', { withId: `beat ${id}`, ...(id === 'c' && { act: 'Act 2' }) })],
      ]),
    ),
    order: ids,
    outline: { beats: ids.map((id) => `beat ${id}`) },
  }
  const nodes = Object.fromEntries(ids.map((id) => [id, { paragraphIds: [id] }]))
  // Returns one string for each act, made of the last letters of its beats; at the start that is
  // ab and cd, because Act 2 begins at the beat of c.
  const moved = (sceneId: string, direction: 'up' | 'down', targetId: string, kind = 'scene') => {
    const paragraphs = Object.fromEntries(
      Object.entries(document.paragraphs).map(([id, one]) => [id, ids.includes(id) ? { ...one, kind } : one]),
    )
    const page = testPage({ events }, { document: { ...document, paragraphs } }, { analysis: { nodes } })
    page.send('move-scene', { sceneId, direction, targetId })
    return readBoard(page.db).acts.map(({ beats }) => beats.map((id) => id.at(-1)).join(''))
  }
  // c already stands right behind b, so the order stays and only the act changes.
  expect(moved('c', 'up', 'b')).toEqual(['abc', 'd'])
  expect(moved('b', 'down', 'c')).toEqual(['a', 'bcd'])
  // d is in the same act as c, so there is no act to join, and the second try puts it in front of
  // c.
  expect(moved('d', 'up', 'c')).toEqual(['ab', 'dc'])
  // The contents of a book don't show them.
  expect(moved('b', 'down', 'c', 'heading-1')).toEqual(['a', 'cbd'])
})

/*
 * Runs small documents of older forms through the migration steps and compares what comes out with
 * today's form. The paragraphs and order lists go in by hand, `migrationOps` works out the
 * operations, and `applyOps` gives the state that is checked. The `migration` number of a document
 * selects where the steps begin, and every later step runs as well, so each expectation holds for
 * the end of the chain, not for one step alone.
 */
import { expect, test } from 'vitest'
import { childOrder, type Document, newDocument, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { applyOps } from '#domain/operations'
import { makeOutlineInbox, migrationOps } from './migrations'

/**
 * `fields` comes last, so a test can replace the empty `order`. Without a `migration` among them
 * the count starts at 0 and every step runs.
 */
const migrated = (paragraphs: Paragraph[], fields: Partial<Document>) => {
  const document = { paragraphs: Object.fromEntries(paragraphs.map((each) => [each.id, each])), order: [], ...fields }
  return applyOps({ document }, migrationOps({ document }))
}
const titles = (paragraphs: Paragraph[]) => paragraphs.map(({ title }) => title?.text).join()

test('an outline of the oldest form becomes one of today', () => {
  const item = (id: string, category: string, fields: Partial<Paragraph> = {}): Paragraph => ({
    id,
    kind: 'outline-item',
    category,
    title: { text: id },
    content: { text: '' },
    ...fields,
  })
  // The "#" stands at 5, behind "With ", and its range carries the id of the item meant. The step
  // deletes that one character and inserts the title there, which gives "With Anna.".
  const content = { text: 'With #.', ranges: [{ start: 5, end: 6, attrs: { 'container-ref': 'Anna' } }] }
  const state = migrated(
    [
      { id: 'script', kind: 'action', content: { text: '' } },
      item('End', 'beat', { sortIndex: 2 }),
      item('Start', 'beat', { sortIndex: 1, content }),
      item('Anna', 'character', { color: 'red' }),
    ],
    { order: ['script'], outlineItems: ['End', 'Anna', 'Start'] },
  )
  // `sortIndex` decides here, not the place in `outlineItems`, where End comes first. The act is
  // made by one step and emptied by the next, which leaves its title on its first beat only.
  const beats = paragraphsOfOrder(state, ['document', 'outline', 'beats'])
  expect(titles(beats)).toBe('Start,End')
  expect(beats[0]).toMatchObject({ act: 'Act 1', content: { text: 'With Anna.' }, references: { Anna: true } })
  expect(paragraphsOfOrder(state, ['document', 'outline', 'characters'])).toMatchObject([
    { title: { text: 'Anna' }, color: 'red' },
  ])
  // Each beat gets a scene heading behind the last paragraph of the script, in the order of the
  // beats.
  expect(paragraphsOfOrder(state).map(({ kind, beatId }) => [kind, beatId])).toEqual([
    ['action', undefined],
    ['scene', 'Start'],
    ['scene', 'End'],
  ])
  // The last operation sets `migration` to the current number, so a second run finds nothing to
  // do.
  expect(migrationOps(state)).toEqual([])
})

test('beats leave their acts in the order in which they are read', () => {
  const act = (id: string, beats: string[], fields: Partial<Paragraph> = {}): Paragraph => ({
    id,
    kind: 'outline/act',
    beats,
    ...fields,
  })
  const beat = (id: string): Paragraph => ({ id, kind: 'outline/beat', title: { text: id } })
  const state = migrated(
    [
      act('inbox', ['a'], { inbox: true }),
      act('one', ['b', 'c']),
      act('two', ['d'], { title: { text: 'Finale' } }),
      ...'abcd'.split('').map(beat),
    ],
    { migration: 2, outline: { acts: ['inbox', 'one', 'two'] } },
  )
  // Acts are emptied from the last one on, each to the front: d, then b,c,d, then a,b,c,d. The
  // inbox gives its beat no name and isn't counted, so the untitled act after it is "Act 1".
  const beats = paragraphsOfOrder(state, ['document', 'outline', 'beats'])
  expect([titles(beats), beats.map(({ act }) => act)]).toEqual(['a,b,c,d', [undefined, 'Act 1', undefined, 'Finale']])
  expect(paragraphsOfOrder(state, childOrder('one', 'beats'))).toEqual([])
})

test('tracked changes are taken as they stand', () => {
  const ranges = [{ start: 0, end: 3, attrs: { ins: 'blue', b: true as const } }]
  const state = migrated([{ id: 'a', kind: 'action', content: { text: 'New text', ranges }, moved: true }], {
    migration: 3,
  })
  // Only the mark `ins` leaves the range; bold stays, and so does the text.
  expect(state.document.paragraphs.a).toEqual({
    id: 'a',
    kind: 'action',
    content: { text: 'New text', ranges: [{ start: 0, end: 3, attrs: { b: true } }] },
  })
})

test('an element that was tagged because a scene named it is there as long as it does; what somebody gave to it stays', () => {
  const scene = (id: string, place: string, breakdownStatus?: 'tagged'): Paragraph => ({
    id,
    kind: 'scene',
    content: { text: `INT. ${place} - DAY` },
    ...(breakdownStatus && { breakdownStatus }),
  })
  const element = (id: string, category: string, ...scenes: string[]): Paragraph => ({
    id,
    kind: 'production/tagging',
    content: { text: id },
    category,
    sceneIds: Object.fromEntries(scenes.map((each) => [each, true])),
  })
  const elements = [
    element('Town Hall', 'set', 'begun', 'moved'),
    element('Office', 'set', 'moved', 'begun'),
    element('Rope', 'props', 'moved'),
  ]
  const state = migrated([scene('begun', 'TOWN HALL', 'tagged'), scene('moved', 'HARBOUR'), ...elements], {
    migration: 7,
    order: ['begun', 'moved'],
    production: { taggings: elements.map(({ id }) => id) },
  })
  // Names are compared in lower case, so the heading TOWN HALL names "Town Hall" and makes `set` a
  // category that scenes name. Office shares it and is freed from `moved`, which has no breakdown
  // status, but stays given in `begun`, which has one and doesn't name it. No scene names anything
  // of `props`, so Rope keeps its link.
  expect(elements.map(({ id }) => state.document.paragraphs[id]!['sceneIds'])).toEqual([
    { begun: 'named', moved: 'named' },
    { moved: 'named', begun: true },
    { moved: true },
  ])
})

test('how long a strip takes was typed only where its scene knows it, too', () => {
  const strip = (id: string, sheetId: string): Paragraph => ({ id, kind: 'schedule/strip', sheetId, shootDuration: 15 })
  const sheets: Paragraph[] = [
    { id: 'typed', kind: 'schedule/sheet', shootDuration: 60 },
    { id: 'guessed', kind: 'schedule/sheet' },
  ]
  const { document } = migrated([...sheets, strip('a', 'typed'), strip('b', 'guessed')], {
    kind: 'schedule',
    migration: 7,
  })
  // It counts only that the sheet has a duration, not that it is the same: 15 stays beside 60.
  expect([document.paragraphs['a'], document.paragraphs['b']]).toEqual([
    strip('a', 'typed'),
    { id: 'b', kind: 'schedule/strip', sheetId: 'guessed' },
  ])
})

test('a new document needs none, and an old inbox is never doubled', () => {
  // An empty list proves that the number is current, since any lower one would at least be raised.
  expect(migrationOps({ document: newDocument('velmorapro') })).toEqual([])
  const outline: object = { inbox: ['x'] }
  expect(() => makeOutlineInbox({ document: { ...newDocument('velmorapro'), outline } })).toThrow()
})

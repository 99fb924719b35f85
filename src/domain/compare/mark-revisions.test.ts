/*
 * Each test hands a first version and a row of later ones to `markRevisions` and looks at the last
 * one with its marks. They check that marks of earlier steps are carried on, that unmarked steps
 * leave none, and how a moved paragraph shows.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { markRevisions } from './mark-revisions'

const version = (texts: Record<string, string>): Document => ({
  order: Object.keys(texts),
  paragraphs: Object.fromEntries(
    Object.entries(texts).map(([id, text]) => [id, { id, kind: 'action', content: { text } }]),
  ),
})

const white = version({ a: 'Rain falls.', b: 'Gone soon.', c: 'She waits. Long.' })
const blue = version({ a: 'Cold rain falls.', b: 'Gone soon.', n: 'New.', c: 'She waits. Long.' })
const pink = version({ a: 'Cold rain falls again.', n: 'New.', c: 'She waits.' })
const steps = [
  { document: blue, revision: 'blue' },
  { document: pink, revision: 'pink' },
]

test('every change has the revision that made it', () => {
  const { order, paragraphs } = markRevisions(white, steps)
  expect(order).toEqual(['a', 'n', 'c'])
  // "Cold rain" was written in blue and keeps that mark through the pink step, but the paragraph's
  // own revision is the last that changed it.
  expect(paragraphs['a']).toMatchObject({
    changeRevision: 'pink',
    content: {
      text: 'Cold rain falls again.',
      ranges: [
        { start: 0, end: 9, attrs: { ins: true, 'ins-revision': 'blue' } },
        { start: 15, end: 21, attrs: { ins: true, 'ins-revision': 'pink' } },
      ],
    },
  })
  expect(paragraphs['n']).toMatchObject({ ins: true, insRevision: 'blue' })
  // Only words were taken out of c, so it has no inserted range to show; the flag and revision
  // tell of it.
  expect(paragraphs['c']).toMatchObject({ changed: true, changeRevision: 'pink' })
})

test('only those that are asked for', () => {
  // The unmarked step still becomes the version that pink is compared with, so what blue wrote
  // counts as old text.
  const { paragraphs } = markRevisions(white, [{ ...steps[0]!, isUnmarked: true }, steps[1]!])
  expect(paragraphs['a']?.content?.ranges).toEqual([
    { start: 15, end: 21, attrs: { ins: true, 'ins-revision': 'pink' } },
  ])
  expect(paragraphs['n']?.['ins']).toBeUndefined()
})

test('what moved is new where it stands now, and missed where it stood', () => {
  const texts = { a: 'One.', b: 'Two.', c: 'Three.', d: 'Four.' }
  const moved = { ...version(texts), order: ['a', 'c', 'd', 'b'] }
  const { order, paragraphs } = markRevisions(version(texts), [{ document: moved, revision: 'blue' }])
  expect(order).toEqual(moved.order)
  // In the older version b gets another id before comparing, so it counts as inserted at the end
  // and as gone behind a.
  expect(order.filter((id) => paragraphs[id]?.ins)).toEqual(['b'])
  expect(order.filter((id) => paragraphs[id]?.deletionFollows)).toEqual(['a'])
})

/*
 * Builds small documents by hand, converts one into the other and expects the operations to
 * produce the target when applied to the start. The cases cover ids that merely refer to a
 * paragraph, such as `beatIds` and `resourceIds`, next to lists like `order` that a paragraph
 * stands in.
 */
import { expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document/types'
import { applyOps } from './compile'
import { documentDiffOps } from './document-diff'

const documentOf = (
  paragraphs: readonly Paragraph[],
  lists: Pick<Document, 'order' | 'stash' | 'outline' | 'production'>,
): Document => ({
  ...lists,
  paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
})

const scene = { id: 'scene', kind: 'scene', beatId: 'beat' }
const beat = { id: 'beat', kind: 'outline/beat' }
const outline = { beats: ['beat'] }

const inScript = documentOf([scene, beat], { order: ['scene'], outline, stash: [] })
/**
 * Here the scene stands in the item's own `order`, while the beat remains in `outline.beats` and
 * is just named in `beatIds`.
 */
const inStash = documentOf([scene, beat, { id: 'item', kind: 'stash-item', order: ['scene'], beatIds: ['beat'] }], {
  order: [],
  outline,
  stash: ['item'],
})

/**
 * Only the strip gets `resourceIds`; for the other day the spread of `false` adds nothing. No
 * paragraph `van` exists, so that link points to nothing.
 */
const board = (links: object, days: readonly string[]) =>
  documentOf(
    [
      { id: 'board', kind: 'schedule/board', days, inbox: [] },
      ...['monday', 'strip'].map((id) => ({ id, kind: 'schedule/day', ...(id === 'strip' && { resourceIds: links }) })),
      { id: 'car', kind: 'production/resource' },
    ],
    { order: [], production: { boards: ['board'], resources: ['car'] } },
  )

test.each([
  ['a beat whose scene comes out of the stash', inStash, inScript],
  ['a beat whose scene goes there', inScript, inStash],
  [
    'what a strip needs, on a board in another order',
    board({ car: true, van: true }, ['monday', 'strip']),
    board({ van: true }, ['strip', 'monday']),
  ],
  [
    'a board that comes back with a list that is empty',
    documentOf([{ id: 'car', kind: 'production/resource' }], {
      order: [],
      production: { boards: [], resources: ['car'] },
    }),
    board({ van: true }, ['monday', 'strip']),
  ],
])('what is only pointed to stays where it lives: %s', (_what, from, to) => {
  expect(applyOps({ document: from }, documentDiffOps(from, to)).document).toEqual(to)
})

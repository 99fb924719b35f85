/*
 * These tests run small made-up documents through the comparing code, from the ids up to whole
 * marked documents. One table and one test check how two orders differ: what was added, removed,
 * moved, or went to another list. The rest compare one pair of versions and look at the merged
 * order, the flags and text ranges, and what the options leave out.
 */
import { describe, expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document'
import { markDocumentChanges } from './mark-document'
import { diffOrderedIds, movedWithin } from './ordered-ids'

/**
 * An id that starts with S makes a scene; deleted headings depend on that kind.
 */
function version(texts: Record<string, string>, order = Object.keys(texts), more: Partial<Document> = {}): Document {
  const paragraph = ([id, text]: [string, string]): [string, Paragraph] => [
    id,
    { id, kind: id.startsWith('S') ? 'scene' : 'action', content: { text } },
  ]
  return { order, paragraphs: Object.fromEntries(Object.entries(texts).map(paragraph)), ...more }
}

const sets = (diff: object) =>
  Object.fromEntries(Object.entries(diff).map(([key, ids]) => [key, [...(ids as Set<string>)].join(' ')]))

test.each([
  ['something new moves nothing', 'A B C', 'N A B C', '', { added: 'N', inserted: 'N', moved: '' }],
  ['what moved leaves its neighbours where they are', 'A B C D', 'A C D B', '', { moved: 'B' }],
  ['what is gone was deleted', 'A B C', 'A C', '', { removed: 'B', deleted: 'B', moved: '' }],
  ['unless it is in another list now', 'A B C', 'A C', 'B', { removed: 'B', deleted: '', movedOut: 'B', moved: '' }],
])('%s', (_, before, now, elsewhere, expected) => {
  const [older, newer] = [before.split(' '), now.split(' ')]
  const holding = (...ids: string[]) => Object.fromEntries(ids.filter(Boolean).map((id) => [id, id]))
  // `elsewhere` gives the newer version a paragraph that its order doesn't name, which makes it
  // moved out instead of deleted.
  const versions = [version(holding(...older), older), version(holding(...newer, elsewhere), newer)] as const
  expect(sets(diffOrderedIds(...versions))).toMatchObject(expected)
})

test('of two that changed places, the one moved that somebody is known to have moved', () => {
  const ids = ['A', 'B', 'C', 'D']
  const moved = (newer: string[], known?: string) => [...movedWithin(ids, newer, known ? new Set(known) : undefined)]
  expect(moved(['B', 'A', 'C', 'D'], 'A')).toEqual(['A'])
  // A known paragraph is left out when the longest row that stays is sought, so the others keep
  // their places and it has to move.
  expect(moved(['B', 'A', 'C', 'D'], 'B')).toEqual(['B'])
  // C, at place 2, still stands between B at 1 and D at 3, so being known to have moved doesn't
  // count.
  expect(moved(['A', 'B', 'C', 'D'], 'C')).toEqual([])
})

describe('the newer version with its changes', () => {
  const older = version({ S: 'INT. HALL', a: 'The old tide turns.', b: 'Gone.', S2: 'EXT. ROAD', c: 'Same.' })
  const newer = version({ S: 'INT. HALL', a: 'The tide turns back.', n: 'New.', c: 'Same.' })

  test('has what was deleted at its place, and says whose each change is', () => {
    const paragraphChanges = { n: { owner: 'ann', revision: 'pink' } }
    const { order, paragraphs } = markDocumentChanges(older, newer, { owner: 'bo', paragraphChanges })
    // Deleted ones are put in only when the next paragraph that stayed is reached, here c, so b
    // and S2 come behind n.
    expect(order).toEqual(['S', 'a', 'n', 'b', 'S2', 'c'])
    expect(paragraphs['a']).toMatchObject({
      changed: true,
      deletionFollows: true,
      content: {
        text: 'The old tide turns back.',
        ranges: [
          { start: 4, end: 8, attrs: { del: 'bo' } },
          { start: 18, end: 23, attrs: { ins: 'bo' } },
        ],
      },
    })
    expect(paragraphs['n']).toMatchObject({ ins: 'ann', insRevision: 'pink' })
    expect(paragraphs['b']).toMatchObject({ del: 'bo' })
    // An unchanged paragraph is handed on as the same object, not as a copy.
    expect(paragraphs['c']).toBe(newer.paragraphs['c'])
  })

  test.each([
    [{ noDeletions: true }, 'S a n S2 c'],
    [{ noDeletions: true, dropDeletedHeadings: true }, 'S a n c'],
    [{ hiddenChanges: { b: { inserted: [], deleted: [] } } }, 'S a n S2 c'],
  ])('without what %j leaves out', (options, order) =>
    expect(markDocumentChanges(older, newer, options).order.join(' ')).toBe(order),
  )
})

/*
 * Checks how comments become threads and how these are filtered, sorted and stepped through. Most
 * tests share one list of comments and the threads made from it, so a change to an entry shifts
 * the expectations of several tests.
 */
import { expect, test } from 'vitest'
import { passesFilter, type Said, sortThreads, steppedTo, type ThreadPlace, threadsOf, untagged } from './threads'

const said = (id: string, createdAt: number, fields: Partial<Said> = {}): Said => ({
  id,
  author: 'ines',
  createdAt,
  content: { text: id },
  info: { paragraphs: [{ id: 'p', content: { text: '' } }] },
  tags: new Set(),
  mentions: new Set(),
  ...fields,
})

/**
 * "taken-back" vanishes as nobody answered it, while "answered" stays for its reply. "new" is
 * about no paragraph, which makes it a comment on the whole document.
 */
const comments = [
  said('old', 1, { tags: new Set(['tone', 'deleted-tag']) }),
  said('reply', 9, { parentId: 'old', unread: true, mentions: new Set(['jon']) }),
  said('new', 5, { tags: new Set(['deleted-tag']), info: { paragraphs: [] } }),
  said('resolved', 3, { resolvedAt: 4 }),
  said('taken-back', 2, { deleted: true }),
  said('answered', 4, { deleted: true }),
  said('answer', 6, { parentId: 'answered' }),
]
const threads = threadsOf(comments)
/**
 * Both lie in paragraph 4, so the offset decides and "resolved" comes before "old". The other
 * threads have no place.
 */
const places: Record<string, ThreadPlace> = { old: [4, 2], resolved: [4, 0] }
const placeOf = (id: string) => places[id]

test('a deleted comment keeps its thread as long as somebody answered', () => {
  expect([...threads.keys()]).toEqual(['old', 'resolved', 'answered', 'new'])
  expect(threads.get('old')).toMatchObject({ lastActivity: 9, unread: 1 })
})

test('a chat that nobody has read counts its messages', () => {
  const info = { chat: true as const, paragraphs: [] }
  const chat = threadsOf([
    said('chat', 1, { info, unread: true }),
    said('hello', 2, { parentId: 'chat', unread: true }),
  ])
  // Both messages are unread, but the root of a chat isn't counted.
  expect(chat.get('chat')).toMatchObject({ unread: 1 })
})

test('each order lists every thread, also those without a place in the text', () => {
  const ids = (order: Parameters<typeof sortThreads>[1]) =>
    sortThreads([...threads.values()], order, placeOf).map(({ id }) => id)
  expect(ids('date')).toEqual(['new', 'answered', 'resolved', 'old'])
  // The replies count here: "old" has 9 and "answered" 6, ahead of 5 for "new" and 3 for
  // "resolved".
  expect(ids('last-reply')).toEqual(['old', 'answered', 'new', 'resolved'])
  expect(ids('page')).toEqual(['resolved', 'old', 'answered', 'new'])
})

test.each([
  [{}, ['old', 'answered', 'new']],
  [{ resolved: true, withoutDeletedText: true }, ['old', 'resolved', 'new']],
  [{ tag: 'tone' }, ['old']],
  [{ tag: untagged }, ['answered', 'new']],
  [{ mentioned: 'jon' }, ['old']],
  [{ author: 'jon' }, []],
])('filter %j', (filter, expected) => {
  // "deleted-tag" is not among the known tags, so "new" passes as untagged. "answered" drops out
  // only where the filter leaves out deleted text.
  const known = { tagIds: new Set(['tone']), isGone: (id: string) => id === 'answered' }
  const passing = [...threads.values()].filter((thread) => passesFilter(thread, filter, known))
  expect(passing.map(({ id }) => id)).toEqual(expected)
})

test.each([
  ['from the caret on', 1, undefined, 3, 'c'],
  ['back from the caret', -1, undefined, 3, 'b'],
  ['back from before the first', -1, undefined, 0, 'd'],
  ['on from the one that is open', 1, 'b', 0, 'c'],
  ['round from the last', 1, 'd', 0, 'a'],
] as const)('stepping %s', (_what, by, open, caret, expected) => {
  // `d` has no place and counts as behind any caret. With the caret at 3, two threads lie before
  // it, so a step on gives index 2, `c`, and a step back index 1, `b`. At 0 a step back gives -1,
  // which wraps round to 3, `d`.
  const row: Record<string, ThreadPlace> = { a: [1, 0], b: [2, 0], c: [3, 0], d: undefined }
  expect(steppedTo(['a', 'b', 'c', 'd'], by, { open, caret, placeOf: (id) => row[id] })).toBe(expected)
})

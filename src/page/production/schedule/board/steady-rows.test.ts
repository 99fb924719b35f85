/*
 * Checks where rows stand after a list changes, without a page: a plain object plays the scrolling
 * box, and heights of 20 and 40 make the places easy to add up. `listFrom` scrolls to a row, the
 * tests then report moves with `hear`, hand over a new order with `take`, and compare distances
 * from the upper edge.
 */
import { expect, test } from 'vitest'
import type { ParagraphOp } from '#domain/operations'
import { rowsOf, SteadyRows } from './steady-rows'

const alphabet = 'abcdefghijklmnopqrstuvwxyz'
/** Vowels are high. */
const rows = (order: string) => rowsOf([...order], (id) => ('aeiou'.includes(id) ? 40 : 20))

/** A list of the alphabet that shows five lines, from `first` on. */
function listFrom(first: string) {
  // From `j` on, the box begins at 240: `a`, `e` and `i` take 40 each, the six others 20. In sight
  // are `j` to `n`.
  const list = new SteadyRows()
  list.box = { scrollTop: 0, clientHeight: 100 }
  const place = (id: string) => {
    const { ids, tops } = list.drawn.value
    return tops[ids.indexOf(id)]! - list.box.scrollTop
  }
  // `goToPlace` stands for the moment after drawing; until it runs, `scrollTop` still has the old
  // value.
  const take = (order: string, chosenBy = 'all') => {
    list.take(rows(order), chosenBy)
    list.goToPlace()
  }
  take(alphabet)
  list.box.scrollTop = place(first)
  list.follow()
  return { list, place, take }
}

const move = (ids: string, remote?: true): ParagraphOp => ['paragraphs/move', { ids: [...ids], remote }]

// With the pointer at 25, `k` lies under it, at 260 in the list. When it goes, `l` moves up from
// 280 to 260 and so stands at 20, without any scrolling.
test.each<[string, pointer: number | undefined, next: string, moved: string, row: string, place: number]>([
  ['what others take away above moves nothing', undefined, 'efghijklmnopqrstuvwxyz', '', 'j', 0],
  ['a row that goes makes way for the next one', 25, 'abcdefghijlmnopqrstuvwxyz', '', 'l', 20],
  ['and is not followed where others lay it', 25, 'abcdefghijlmnopqrstuvwxykz', 'k', 'l', 20],
  ['what comes in above the pointer leaves the row there', 45, 'abcdefghijAklmnopqrstuvwxyz', '', 'l', 40],
  ['below the end of what is left stands its last row', 25, 'abc', '', 'c', 20],
])('%s', (_what, pointer, next, moved, row, expected) => {
  const { list, place, take } = listFrom('j')
  list.pointer = pointer
  list.hear([move(moved, true)])
  take(next)
  expect(place(row)).toBe(expected)
})

test.each([
  ['between two others', 'abcdefghijkzlmnopqrstuvwxy', { j: 0, k: 20, z: 40, l: 60 }],
  ['at the upper edge', 'abcdefghizjklmnopqrstuvwxy', { z: 0, j: 20 }],
  ['at the lower edge', 'abcdefghijklmnzopqrstuvwxy', { z: 80 }],
  ['far away', 'zabcdefghijklmnopqrstuvwxy', { j: 0 }],
])('what somebody drops %s is seen there', (_where, next, places) => {
  const { list, place, take } = listFrom('j')
  // The writer's own move makes the list ignore this pointer; `j`, the first in sight, is what
  // holds still.
  list.pointer = 50
  list.hear([move('z')])
  take(next)
  for (const [row, expected] of Object.entries(places)) expect(place(row), row).toBe(expected)
})

test('nor does it lie above the edge where only a part of the first row is in sight, however much it is', () => {
  const { list, place, take } = listFrom('j')
  list.box.scrollTop += 15
  list.follow()
  list.hear([move('xyz')])
  take('abcdefghixyzjklmnopqrstuvw')
  // Holding `j` would put the top at 315 and `x` 75 above the edge. The list goes back to 240, so
  // all three dropped rows are seen.
  expect([place('x'), place('j')]).toEqual([0, 60])
})

test('while a row is held nothing moves, and then all at once', () => {
  const { list, place, take } = listFrom('j')
  list.pointer = 25
  list.hold()
  take('fghijklmnopqrstuvwxyz')
  take('ghijklmnopqrstuvwxyz')
  // The old rows are still drawn, so `a` is still there; the second order has replaced the first
  // one that waited.
  expect([place('a'), place('k')]).toEqual([-240, 20])
  list.letGo()
  list.goToPlace()
  expect([list.drawn.value.ids[0], place('k')]).toEqual(['g', 20])
})

test('other filters begin at the top, and what comes there is seen', () => {
  const { place, take } = listFrom('j')
  take('bcdfghjklm', 'consonants')
  expect(place('b')).toBe(0)
  take('Abcdfghjklm', 'consonants')
  expect(place('A')).toBe(0)
})

test('a row that is out of sight comes to the middle, one in sight stays', () => {
  const { list, place } = listFrom('j')
  list.show('n')
  list.goToPlace()
  expect(place('j')).toBe(0)
  list.show('c')
  list.goToPlace()
  // `c` spans 60 to 80, so the top becomes (60 + 80 - 100) / 2 = 20.
  expect(place('c')).toBe(40)
})

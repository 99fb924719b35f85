/*
 * Checks movedTo on one list of five rows, joining each result into a string so that a case reads
 * as an order.
 */
import { expect, test } from 'vitest'
import type { DropPlace } from './area'
import { movedTo } from './moved'

const order = ['a', 'b', 'c', 'd', 'e']

// Beside one of themselves: after 'd' cuts at 4, so a and c stay in front, b and d follow, then e.
test.each<[string, string[], DropPlace, string]>([
  ['one, downwards', ['a'], { side: 'after', rowId: 'c' }, 'bcade'],
  ['one, upwards', ['d'], { side: 'before', rowId: 'b' }, 'adbce'],
  ['several, in the order that they had', ['e', 'b'], { side: 'before', rowId: 'd' }, 'acbed'],
  ['several, beside one of themselves', ['b', 'd'], { side: 'after', rowId: 'd' }, 'acbde'],
  ['from another list', ['x', 'y'], { side: 'before', rowId: 'a' }, 'xyabcde'],
  ['into the list as a whole', ['b'], { side: 'inside' }, 'acdeb'],
  ['beside a row that is gone', ['b'], { side: 'before', rowId: 'gone' }, 'acdeb'],
])('%s', (_what, ids, place, expected) => {
  expect(movedTo(order, ids, place).join('')).toBe(expected)
})

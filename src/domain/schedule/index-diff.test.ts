/*
 * Checks `indexDiff` on a worked example, then together with `applyIndexDiff` on random pairs: the
 * difference between two indexes, applied to the last, has to give the next.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { applyIndexDiff, indexDiff } from './index-diff'

const entityKeys = new Set(['strips', 'days'])

test('only entities that changed are told, each whole', () => {
  const last = { strips: { a: { day: 1, blocked: true }, b: { day: 2 }, c: {} }, order: ['a', 'b'], start: 5 }
  const next = { strips: { a: { day: 1 }, b: { day: 2 } }, order: ['b', 'a'] }
  expect(indexDiff(next, last, entityKeys)).toStrictEqual({
    strips: { a: { day: 1 }, c: undefined },
    order: ['b', 'a'],
    start: undefined,
  })
  expect(indexDiff(next, next, entityKeys)).toEqual({})
})

test('the difference leads from any index to any other', () => {
  // Few keys and the values 0 and 1 make equal entries likely, and any key of an index may be
  // missing, so unchanged, new and lost values come up.
  const entry = fc.dictionary(fc.constantFrom('day', 'blocked'), fc.nat(1), { noNullPrototype: true })
  const entities = fc.dictionary(fc.constantFrom('a', 'b', 'c'), entry, { noNullPrototype: true })
  const index = fc.record({ strips: entities, days: entities, order: fc.array(fc.nat(2)) }, { requiredKeys: [] })
  fc.assert(
    fc.property(index, index, (last, next) => {
      expect(applyIndexDiff(last, indexDiff(next, last, entityKeys), entityKeys)).toEqual(next)
    }),
  )
})

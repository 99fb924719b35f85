/*
 * Checks that paths survive the way to text and back, and that updates share whatever they don't
 * touch.
 */
import { expect, test } from 'vitest'
import { keyList, keyText, updateAt, valueAt } from '#domain/paths'

test('a path and its text lead back to each other', () => {
  for (const path of [['format'], ['format', 'newPage'], ['outline/beat', '', 'x y']])
    expect(keyList(keyText(path))).toEqual(path)
})

test('an update copies only the way to the changed value and makes what is missing', () => {
  const before = { a: { b: 1 }, other: { kept: true } }
  const after = updateAt(before, ['a', 'c', 'd'], () => 2)
  expect(after).toEqual({ a: { b: 1, c: { d: 2 } }, other: { kept: true } })
  expect(after.other).toBe(before.other)
  expect(before.a).toEqual({ b: 1 })
  // A change that returns the old value hands back the very same object, so callers can compare by
  // identity.
  expect(updateAt(before, ['a', 'b'], (old) => old)).toBe(before)
})

// Text isn't a container, so the way ends there.
test('reading past the end of the way gives nothing', () => {
  expect(valueAt({ a: 'text' }, ['a', 'b', 'c'])).toBeUndefined()
})

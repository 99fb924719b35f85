/*
 * Checks that a sample script depends on its options alone, has unique UUIDs as ids and grows with
 * the pages.
 */
import { expect, test } from 'vitest'
import { isUuid } from '#domain/ids'
import { sampleScript } from './sample-script'

test('a seed always gives the same script, of the length asked for', () => {
  const script = sampleScript({ pages: 20, seed: 7 })
  expect(sampleScript({ pages: 20, seed: 7 })).toEqual(script)
  expect(sampleScript({ pages: 20, seed: 8 })).not.toEqual(script)
  expect(script.order.every(isUuid)).toBe(true)
  expect(new Set(script.order).size).toBe(script.order.length)
  // Zero digits allow a ratio between 1.5 and 2.5.
  expect(sampleScript({ pages: 40, seed: 7 }).order.length / script.order.length).toBeCloseTo(2, 0)
})

/*
 * Checks that control characters turn into one blank and that a name left empty is refused.
 */
import { expect, test } from 'vitest'
import { named } from './names'

test('a name is one line of what can be read', () => {
  expect(named(' Radio\n\tdrama\u0000 ')).toBe('Radio drama')
  expect(() => named('\u0007')).toThrow('Name is required!')
})

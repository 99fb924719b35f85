import { expect, test } from 'vitest'
import { guestName } from './addresses'

test.each([
  ['mara.lind@example.org', 'Mara Lind'],
  ['mara@example.org', 'Mara'],
  ['.x@example.org', '.x@example.org'],
])('%s is called %s', (email, name) => expect(guestName(email)).toBe(name))

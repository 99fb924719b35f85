import { expect, test } from 'vitest'
import { addresses, guestName } from './addresses'

test.each([
  ['mara.lind@example.org', 'Mara Lind'],
  ['mara@example.org', 'Mara'],
  ['.x@example.org', '.x@example.org'],
])('%s is called %s', (email, name) => expect(guestName(email)).toBe(name))

test('addresses are typed in many ways', () => {
  expect(addresses(' a@b.cd, e@f.gh;\ni@j.kl ')).toEqual(['a@b.cd', 'e@f.gh', 'i@j.kl'])
})

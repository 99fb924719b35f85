/*
 * Runs `checkInviteEmails` over typed lists and compares the cleaned addresses and the places of
 * the faulty ones.
 */
import { expect, test } from 'vitest'
import { defaultTranslate } from '#page/core'
import { checkInviteEmails } from './invite-emails'

// Each row holds what was typed, the addresses expected back, and the places with an error.
test.each([
  [['ida@example.org', '', ' TOMAS@example.org '], ['ida@example.org', 'tomas@example.org'], []],
  [
    ['ida@example', 'to mas@example.org'],
    ['ida@example', 'to mas@example.org'],
    [0, 1],
  ],
  [
    ['ida@example.org', 'Ida@example.org'],
    ['ida@example.org', 'ida@example.org'],
    [0, 1],
  ],
  [['a@b.cd', 'b@b.cd', 'c@b.cd', 'd@b.cd'], ['a@b.cd', 'b@b.cd', 'c@b.cd', 'd@b.cd'], [3]],
])('%j', (typed, emails, faulty) => {
  const checked = checkInviteEmails(typed, defaultTranslate)
  expect(checked.emails).toEqual(emails)
  // Object keys are strings, and whole-number keys come in ascending order, so a row must list its
  // places ascending.
  expect(Object.keys(checked.errors).map(Number)).toEqual(faulty)
})

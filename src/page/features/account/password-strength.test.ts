/*
 * Pins the scores of sample passwords; `ida.brandt` scores 0 because both its words occur in the
 * known email address.
 */
import { expect, test } from 'vitest'
import { passwordStrength } from './password-strength'

test.each([
  ['password', 0],
  ['12345678', 0],
  ['aaaaaaaaaaaaaaaa', 0],
  ['ida.brandt', 0],
  ['harbour', 1],
  ['slackwater', 2],
  ['high water, six-oh-four', 4],
  ['vR7!kq2#Lm', 3],
])('"%s" scores %i', (password, score) => {
  expect(passwordStrength(password, ['ida.brandt@example.org'])).toBe(score)
})

/*
 * Feeds canned answers to `intentOf`: one known word decides, while two of them or none, none
 * coming first, end as a question.
 */
import { expect, test } from 'vitest'
import { intentOf } from './intents'

test.each([
  ['question', 'question'],
  ['Comments.', 'comments'],
  ['The writer asks for edits.', 'edits'],
  ['This is no wish for comments or edits.', 'question'],
  ['undefined', 'question'],
])('a wish is sorted by the one word that was asked for: %s', async (said, intent) => {
  expect(await intentOf(async () => said, [], 'Why?')).toBe(intent)
})

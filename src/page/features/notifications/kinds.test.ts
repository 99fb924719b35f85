import { expect, test } from 'vitest'
import { defaultTranslate } from '#page/core'
import type { Notification } from '#protocol'
import { messageParts, notificationKinds } from './kinds'

const message = (kind: string, data: Notification['payload']['data'], more: Partial<Notification['payload']> = {}) =>
  messageParts(notificationKinds[kind]!.message(defaultTranslate, { kind, createdAt: 0, data, ...more }))
const text = (...args: Parameters<typeof message>) =>
  message(...args)
    .map((part) => part.text)
    .join('')

test('what others wrote stays what it is, also where it looks like a mark or a place', () => {
  const parts = message('comment-new', { authorName: '**%2**', commentText: '<b>*%3*</b>', scriptTitle: '%1' })
  expect(parts).toEqual([
    { text: '**%2**', style: 'name' },
    { text: ' commented "' },
    { text: '<b>*%3*</b>', style: 'written' },
    { text: '" on ' },
    { text: '%1', style: 'name' },
  ])
})

test('a quote has 32 letters, a copy its name, and nothing is called "undefined"', () => {
  const data = { authorName: 'Noor', scriptTitle: 'Slack Water' }
  const long = { ...data, commentText: `${'👩‍👧'.repeat(32)}and more` }
  expect(text('comment-mention', long)).toBe(`Noor mentioned you on a comment "${'👩‍👧'.repeat(32)}…" on Slack Water`)
  expect(text('comment-new', { ...data, draftName: 'Quieter', commentText: 'Yes' }, { threadId: 'x' })).toBe(
    'Noor replied "Yes" to a comment on Quieter - Slack Water',
  )
  expect(text('comment-reaction', { ...data, reaction: '👍', commentText: 'Yes' })).toBe(
    'Noor reacted 👍 to your comment "Yes" on Slack Water',
  )
  expect(text('draft-status-changed', data)).toBe("Noor changed Slack Water's status to No status")
  expect(text('draft-beat-assigned', { ...data, beatTitle: ' ' })).toBe(
    'You were assigned a beat Untitled Beat on Slack Water',
  )
  expect(text('team-added', { teamName: 'Room' })).toBe('Someone added you to Room')
})

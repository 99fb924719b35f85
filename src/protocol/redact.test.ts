/*
 * Checks redact on one state that mixes secrets with ordinary data, then on a very long text.
 */
import { expect, test } from 'vitest'
import { redact } from './redact'

test('strikes out what opens a door and keeps what explains a fault', () => {
  // Exactly 22 signs with digits among them, the shortest run that longWord matches.
  const token = 'k3Jd8sLq0PzX7vBnM2aWcE'
  // The hyphens cut it into runs of at most 12 signs, so it stays, as a key and as a value.
  const id = '3f0c7c9e-9d0b-4a54-8a55-1d1f6f0f6d11'
  // The value of guestTokens is an object, which secretField leaves to redact, so the token inside
  // goes for its length alone.
  expect(
    redact({
      env: { csrfToken: 'a', guestTokens: { [id]: token }, version: '3.473.3' },
      topic: ['invites', token],
      [`/reviews/${token}`]: 1,
      events: [
        ['confirm-email-code', { code: '123456' }],
        ['login-failed', { error: { code: 'wrong-credentials' } }],
      ],
      ui: { forms: { login: { password: 'x' } }, values: { otp: 1234 } },
      drafts: { [id]: { document: { order: [id], paragraphs: { [id]: { content: { text: 'INT. HOUSE - DAY' } } } } } },
    }),
  ).toEqual({
    env: { csrfToken: '[removed]', guestTokens: { [id]: '[removed]' }, version: '3.473.3' },
    topic: ['invites', '[removed]'],
    '/reviews/[removed]': 1,
    events: [
      ['confirm-email-code', { code: '[removed]' }],
      ['login-failed', { error: { code: 'wrong-credentials' } }],
    ],
    ui: { forms: '[removed]', values: { otp: '[removed]' } },
    drafts: { [id]: { document: { order: [id], paragraphs: { [id]: { content: { text: 'INT. HOUSE - DAY' } } } } } },
  })
})

// The first run has no digit and stays; the 31 signs after it end in a 7 and go.
test('a secret is found behind letters without end', () =>
  expect(redact(`${'a'.repeat(200_000)} ${'b'.repeat(30)}7`)).toBe(`${'a'.repeat(200_000)} [removed]`))

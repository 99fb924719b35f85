import { expect, test } from 'vitest'
import { titleFor } from './titles'

test.each([
  ['**Tide calls**\n\nThis title is short.', 'Tide calls'],
  ['The **tide** calls', 'The tide calls'],
  ['"Tide calls."', 'Tide calls'],
  ['Title: Tide calls', 'Tide calls'],
  ['## Tide calls', 'Tide calls'],
  ['Here is a title:\nTide calls', 'How do they call?'],
  ['I’m sorry, but I can’t assist with that request.', 'How do they call?'],
])('a title is a title, else the request’s own words: %s', async (said, title) => {
  expect(await titleFor(async () => said, 'title-of-advice', 'How do they call?')).toBe(title)
})

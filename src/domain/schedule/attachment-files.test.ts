/*
 * Tries attachmentKind at the edges of its rules on type, name ending and size.
 */
import { expect, test } from 'vitest'
import { attachmentKind } from './attachment-files'

// The type of a picture is looked at before any size, so 30,000,000 bytes pass; a document may
// have exactly 5,242,880.
test.each([
  ['boat.jpg', 'image/jpeg', 30_000_000, 'picture'],
  ['boat.webp', 'image/webp', 1, 'unsupported'],
  ['permit.PDF', 'application/pdf', 5_242_880, 'document'],
  ['permit.pdf', 'application/pdf', 5_242_881, 'too-large'],
  ['permit.pdf', 'text/plain', 1, 'unsupported'],
  ['tides.csv', 'application/vnd.ms-excel', 1, 'document'],
  ['notes.md', '', 1, 'document'],
  ['tides.exe', 'application/octet-stream', 1, 'unsupported'],
])('%s as "%s" with %i bytes: %s', (name, type, size, kind) => expect(attachmentKind({ name, type, size })).toBe(kind))

/*
 * Checks how marks in a rich text become drawn changes, first from attributes set by hand, then
 * from two versions that markedText compares. Both tests read positions and owner from
 * shownChanges.
 */
import { expect, test } from 'vitest'
import { joinRichTexts, richText } from '#domain/document'
import { markedText } from './change-marks'
import { shownChanges } from './tracked-text'

// An owner needs a string: `ins: true` names nobody, so letter 3 falls back to "owner", and its
// hidden change keeps the entry but loses its kind. Bold alone yields no entry.
test('each change is drawn as whose it is, unless it was hidden', () => {
  const text = richText('abcdef', [
    { start: 0, end: 1, attrs: { ins: 'ann', 'ins-revision': 'blue' } },
    { start: 1, end: 2, attrs: { del: 'bo', collapsed: true } },
    { start: 2, end: 3, attrs: { 'revised-mark': 'owner' } },
    { start: 3, end: 4, attrs: { ins: true, 'hidden-change': true } },
    { start: 4, end: 5, attrs: { b: true } },
  ])
  expect(shownChanges(text)).toEqual([
    { start: 0, end: 1, owner: 'ann', kind: 'ins', revision: 'blue' },
    { start: 1, end: 2, owner: 'bo', kind: 'hidden' },
    { start: 2, end: 3, owner: 'owner', kind: 'ins' },
    { start: 3, end: 4, owner: 'owner' },
  ])
})

test('in one text each has the words that they wrote, also those that they made of others', () => {
  const written = (...parts: [text: string, by?: string][]) =>
    joinRichTexts(
      '',
      parts.map(([text, by]) => richText(text, [{ start: 0, end: text.length, attrs: { by } }])),
    )
  const older = written(['The '], ['rain', 'cy'], [' falls on the sea.'])
  const newer = written(
    ['The '],
    ['cold ', 'ann'],
    ['rain', 'cy'],
    ['s', 'bo'],
    [' fall on the sea'],
    [' tonight', 'bo'],
    ['.'],
  )
  // Credit goes by whole words: "rain" was cy's, but bo's "s" makes "rains" a new word of bo's.
  // "fall" has no writer, so it goes to `last`.
  const marked = markedText(older, newer, { owner: 'last', noDeletions: true })
  const words = shownChanges(marked).map(({ start, end, owner }) => [marked.text.slice(start, end).trim(), owner])
  expect(words.filter(([word]) => word)).toEqual([
    ['cold', 'ann'],
    ['rains', 'bo'],
    ['fall', 'last'],
    ['tonight', 'bo'],
  ])
})

import { expect, test } from 'vitest'
import { joinRichTexts, richText } from '#domain/document'
import { markedText } from './change-marks'
import { rangesInMarkedText, shownChanges, trackTextOps } from './tracked-text'

test('what is deleted stays, what is typed is marked, a comment is no change', () => {
  const text = trackTextOps(richText('The tide'), [
    { pos: 0, delete: 'The' },
    { pos: 3, insert: 'A' },
    { pos: 5, retain: 4, attrs: { b: true } },
    { pos: 5, retain: 4, attrs: { comment: 'c' } },
  ])
  expect(text).toEqual({
    text: 'TheA tide',
    ranges: [
      { start: 0, end: 3, attrs: { del: true } },
      { start: 3, end: 4, attrs: { ins: true } },
      { start: 5, end: 9, attrs: { b: true, 'format-change': true, comment: 'c' } },
    ],
  })
})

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
  const marked = markedText(older, newer, { owner: 'last', noDeletions: true })
  const words = shownChanges(marked).map(({ start, end, owner }) => [marked.text.slice(start, end).trim(), owner])
  expect(words.filter(([word]) => word)).toEqual([
    ['cold', 'ann'],
    ['rains', 'bo'],
    ['fall', 'last'],
    ['tonight', 'bo'],
  ])
})

test('a range of the text as it reads is cut where deleted text stands in it', () => {
  const marked = richText('one old two', [{ start: 4, end: 8, attrs: { del: true } }])
  expect(rangesInMarkedText(marked, [{ start: 2, end: 6, match: true }])).toEqual([
    { start: 2, end: 4, match: true },
    { start: 8, end: 10, match: true },
  ])
})

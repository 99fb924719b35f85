/*
 * Covers the way from a query to changed text: textMatcher finds places in one rich text,
 * replaceMatches turns them into text operations, followEdits moves places along with edits, and
 * searchDocument runs a query over the sections of a document. Places are an offset and a length
 * in the text as it is stored, whatever folding of case, accents or quotation marks the comparison
 * needs.
 */
import { expect, test } from 'vitest'
import type { RichText } from '#domain/document'
import { applyTextOps, type ParagraphOp } from '#domain/operations'
import { followEdits } from './follow-edits'
import { type Query, textMatcher } from './matcher'
import { type Replacement, replaceMatches } from './replace'
import { searchDocument } from './search'

const find = (text: string, query: string, options: Omit<Query, 'text'> = {}) =>
  textMatcher({ text: query, ...options })({ text }).map(({ offset }) => offset)

// Offsets count in the original text. "İ" takes two units in lower case, so a search in the
// lowered text would find "gull" at 5 instead of 3. Behind "ana" at 1 the search goes on at 4, so
// the overlapping one at 3 is not reported.
test.each([
  ['matches never overlap', 'Banana', 'ana', {}, [1]],
  ['case makes no difference', 'Banana', 'AN', {}, [1, 3]],
  ['unless it is asked for', 'Night, night', 'night', { matchCase: true }, [7]],
  ['a letter that grows in lower case moves nothing', 'İİ gull', 'gull', {}, [3]],
  ['whole words', 'an Banana, an', 'an', { wholeWords: true }, [0, 11]],
  ['with letters beyond English', 'un café l’été cafés', 'café', { wholeWords: true }, [3]],
  ['but no word has to end behind a full stop', 'Mr. Hyde, Mr.Hyde', 'Mr.', { wholeWords: true }, [0, 10]],
  ['quotation marks are the same however they are written', "“He doesn’t,” she didn't", "n't", {}, [8, 21]],
  ['also as they stand in the text', '"No," said', '“no,”', {}, [0]],
  ['three dots are one sign or three', 'Wait… what... now', '...', {}, [4, 10]],
  ['also where the one is looked for', 'Wait… what... now', 't…', {}, [3, 9]],
  ['but a part of the one sign is none', 'Wait… what.. now', '..', {}, [10]],
  ['signs stand for themselves', 'a (b) ab', '(b)', {}, [2]],
  ['nothing is nowhere', 'Banana', '', {}, []],
])('%s', (_name, text, query, options, offsets) => {
  expect(find(text, query, options)).toEqual(offsets)
})

// Each expected pair is offset and length. A separate accent is a unit of its own, so "ü" may
// cover two units and "été" five. The third case shows that a bare "u" does not match the letter
// of an accented one.
test.each([
  ['u\u0308ber Mu\u0308ll', 'ü', [0, 2], [7, 2]],
  ['über Müll', 'u\u0308', [0, 1], [6, 1]],
  ['u\u0308ber Mull', 'u', [7, 1]],
  ['E\u0301te\u0301, cafe\u0301', 'été', [0, 5]],
])('an accent may stand for itself: %s', (text, query, ...matches) => {
  expect(textMatcher({ text: query })({ text })).toEqual(matches.map(([offset, length]) => ({ offset, length })))
})

// Both stars are the same character; the range from 8 to 9 makes the second a footnote, so only
// the one at 1 is found.
test('the sign that stands for a footnote is no text', () => {
  const text = { text: '2*3, see*', ranges: [{ start: 8, end: 9, attrs: { footnote: 'f' } }] }
  expect(textMatcher({ text: '*' })(text)).toEqual([{ offset: 1, length: 1 }])
})

/**
 * Also checks on each call that the returned places are counted in the new text: slicing the
 * result there must give the replacement, apart from case.
 */
const replace = (content: RichText, query: string, replacement: Partial<Replacement> & { text: string }) => {
  const matches = textMatcher({ text: query })(content)
  const { replaced, textOps } = replaceMatches(content, { text: query }, matches, {
    keepCase: true,
    singleCapital: 'shout',
    ...replacement,
  })
  const result = applyTextOps(content, textOps)
  const words = replaced.map(({ offset, length }) => result.text.slice(offset, offset + length).toLowerCase())
  expect(words).toEqual(matches.map(() => replacement.text.toLowerCase()))
  return result
}

// A lone capital could be a shout or a capitalised word, so singleCapital decides: "A" gives "XY"
// or "Xy". "Ann" turns "ANNE-MARIE" into "Anne-Marie", with a capital behind the hyphen, but
// leaves "McCoy" as it is. A digit has no case to pass on.
test.each([
  ['NIGHT Night night', 'night', { text: 'day' }, 'DAY Day day'],
  ['NIGHT Night night', 'night', { text: 'day', keepCase: false }, 'day day day'],
  ['Plan A', 'a', { text: 'xy' }, 'Plxyn XY'],
  ['A', 'a', { text: 'xy', singleCapital: 'word' as const }, 'Xy'],
  ['5 gulls', '5', { text: 'five' }, 'five gulls'],
  ['DRIVER The Driver', 'driver', { text: 'CONDUCTOR' }, 'CONDUCTOR The Conductor'],
  ['ANN Ann', 'ann', { text: 'ANNE-MARIE' }, 'ANNE-MARIE Anne-Marie'],
  ['ANN Ann', 'ann', { text: 'McCoy' }, 'MCCOY McCoy'],
  ['cat cat', 'cat', { text: '' }, ' '],
  ['Mu\u0308ll, mu\u0308de', 'mü', { text: 'mo' }, 'Moll, mode'],
])('%s: %s → %o', (text, query, replacement, result) => {
  expect(replace({ text }, query, replacement).text).toBe(result)
})

// The range grows with the text, from 3 to 5 units, and loses only its highlight.
test('bold stays, a highlight goes', () => {
  const ranges = [{ start: 0, end: 3, attrs: { b: true, highlight: 'red' } as const }]
  expect(replace({ text: 'cat', ranges }, 'cat', { text: 'tiger' })).toEqual({
    text: 'tiger',
    ranges: [{ start: 0, end: 5, attrs: { b: true } }],
  })
})

// The places 0 and 4 were both "cat" once. Now "cow" stands at 0, so just the second is replaced.
test('what has changed since it was found is left alone', () => {
  const places = [0, 4].map((offset) => ({ offset, length: 3 }))
  const replacement = { text: 'tiger', keepCase: true, singleCapital: 'word' } as const
  expect(replaceMatches({ text: 'cow cat' }, { text: 'cat' }, places, replacement).replaced).toHaveLength(1)
})

// The places cover 0 to 3 and 4 to 7. Replacing the first removes it and moves the second to 4 - 3
// + 5 = 6. Writing at 5 falls inside the second, which is dropped. Writing at 3 or 7 touches an
// end and leaves the place alive.
test('a found place moves with its text, and is gone when somebody writes into it', () => {
  const at = (offset: number) => ({ id: 'p', field: 'content', offset, length: 3 })
  const edit = (...textOps: { pos: number; insert?: string; delete?: string }[]) =>
    [['change-content', { id: 'p', textOps }]] as unknown as ParagraphOp[]
  const after = (ops: ParagraphOp[]) => followEdits([at(0), at(4)], ops).map(({ offset }) => offset)
  expect(after(edit({ pos: 0, delete: 'cat' }, { pos: 0, insert: 'tiger' }))).toEqual([6])
  expect(after(edit({ pos: 5, insert: 'o' }))).toEqual([0])
  expect(after(edit({ pos: 3, insert: '!' }))).toEqual([0, 5])
  expect(after(edit({ pos: 7, insert: '!' }))).toEqual([0, 4])
})

// The one "*" stands for all the words of the citation, so a match that touches them covers that
// sign whole. "ee (19" starts in the footnote's own text and ends within the citation, which gives
// "ee *", offset 1 and length 4.
test('what a footnote cites is found by its words, at its place in the footnote', () => {
  const ferry = { id: 'ferry', kind: 'document/note', title: { text: 'The Ferry' }, source: { year: '1961' } }
  const text = { text: 'See *, a ferry.', ranges: [{ start: 4, end: 5, attrs: { citation: 'ferry' } }] }
  const document = {
    order: [],
    footnotes: ['f'],
    paragraphs: { ferry, f: { id: 'f', kind: 'footnote', content: text } },
  }
  const sections = [{ id: '', orderPath: ['document', 'footnotes'] }]
  const found = (query: string) =>
    [...searchDocument(document, { query: { text: query }, withoutKinds: [], sections })][0]?.[0]?.matches['content']
  expect(found('ferry')).toEqual([
    { offset: 4, length: 1 },
    { offset: 9, length: 5 },
  ])
  expect([found('ee (19'), found('ferry, a')]).toEqual([[{ offset: 1, length: 4 }], [{ offset: 4, length: 4 }]])
})

// An id in the order without a paragraph is passed over, and the scene is left out by its kind. A
// section may bring its own texts instead of a path into the document. Results keep the order of
// the sections.
test('the document is searched section by section, with what stands outside of it', () => {
  const paragraph = (id: string, text: string, kind = 'action') => ({ id, kind, content: { text } })
  const document = {
    order: ['a', 'b', 'gone'],
    footnotes: ['c'],
    paragraphs: { a: paragraph('a', 'cat', 'scene'), b: paragraph('b', 'a cat'), c: paragraph('c', 'cat') },
  }
  const found = searchDocument(document, {
    query: { text: 'cat' },
    withoutKinds: ['scene'],
    sections: [
      { id: 'script', orderPath: ['document', 'order'] },
      { id: 'talk', texts: [paragraph('t', 'Cat!', 'comment')] },
      { id: 'footnotes', orderPath: ['document', 'footnotes'] },
    ],
  })
  expect(
    [...found].flat().map(({ section, id, matches }) => [section, id, matches['content']?.map(({ offset }) => offset)]),
  ).toEqual([
    ['script', 'b', [2]],
    ['talk', 't', [0]],
    ['footnotes', 'c', [0]],
  ])
})

/*
 * Holds the rich text operations against a slow model in which every character carries its own
 * marks. Random texts are unrolled into that model, changed there with plain list operations and
 * rolled up again, and the fast operation has to give the same ranges. As the model itself goes
 * through `richText` and `richTextRuns`, the fixed cases after it compare with ranges written out
 * by hand. They also cover refusals, change marks and names.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import {
  changeMarksInRange,
  deleteRange,
  insertWithMarks,
  joinRichTexts,
  markRange,
  mergeMarkRanges,
  richText,
  richTextRuns,
  richTextToMarkedString,
  splitRanges,
  splitRichText,
  subRichText,
} from './rich-text'
import type { Attributes, RichText, TextRange } from './types'

/** The plain definition that everything is held against: each character with its own marks. */
type Character = [character: string, attrs: Attributes]

const characters = (target: RichText): Character[] =>
  richTextRuns(target).flatMap(({ text, attrs }) => text.split('').map((character): Character => [character, attrs]))

/**
 * One range for each character goes in, even with an empty map; `richText` drops the empty ones
 * and joins equal neighbours. Two bold characters and a plain one thus give the single range 0 to
 * 2.
 */
const fromCharacters = (list: Character[]): RichText =>
  richText(
    list.map(([character]) => character).join(''),
    list.map(([, attrs], start) => ({ start, end: start + 1, attrs })),
  )

/**
 * The sets share marks, so that neighbours can be equal, partly equal or different, which decides
 * whether ranges join.
 */
const attributes = fc.constantFrom<Attributes>({}, { b: true }, { i: true }, { b: true, i: true }, { link: 'x' })
const text = fc.array(fc.tuple(fc.constantFrom('a', 'b', '*'), attributes), { maxLength: 6 }).map(fromCharacters)
/**
 * Goes up to 6 whatever the length of the text, so offsets have to be clipped before use.
 */
const place = fc.nat(6)

test('inserting, deleting, marking and cutting do to each character what they say, in normal form', () => {
  fc.assert(
    fc.property(text, place, place, attributes, (target, a, b, attrs) => {
      const list = characters(target)
      // With offsets 5 and 2 in a text of three characters the span is 2 to 3. It may also be
      // empty, which has to change nothing.
      const start = Math.min(a, b, list.length)
      const end = Math.min(Math.max(a, b), list.length)
      const inner = list.slice(start, end)
      const outer: [Character[], Character[]] = [list.slice(0, start), list.slice(end)]

      expect(insertWithMarks(target, { pos: start, insert: 'xy', attrs })).toEqual(
        fromCharacters([...list.slice(0, start), ['x', attrs], ['y', attrs], ...list.slice(start)]),
      )
      expect(deleteRange(target, { pos: start, delete: target.text.slice(start, end) })).toEqual(
        fromCharacters(outer.flat()),
      )
      // `i: undefined` comes last and so wins over an `i: true` in `attrs`: italics go away while
      // the other marks are laid on.
      expect(markRange(target, start, end - start, { ...attrs, i: undefined })).toEqual(
        fromCharacters([
          ...outer[0],
          ...inner.map(([character, old]): Character => [character, { ...old, ...attrs, i: undefined }]),
          ...outer[1],
        ]),
      )
      const halves = splitRichText(target, start)
      expect(halves.map(characters)).toEqual([list.slice(0, start), list.slice(start)])
      // A range that the cut went through has to come back as one, not as two that touch.
      expect(joinRichTexts('', halves)).toEqual(target)
      expect(subRichText(target, start, end - start)).toEqual(fromCharacters(inner))
    }),
    { seed: 1 },
  )
})

test('any list of ranges becomes the normal form: clipped, in order, without overlaps, empty or switched-off marks', () => {
  // The edges 0, 1, 2, 3, 4 and 6 cut this into five pieces; the last three are all just bold and
  // join into 2 to 6. The range at 5 is empty and drops out.
  expect(
    richText('abcdef', [
      { start: 3, end: 9, attrs: { b: true } },
      { start: 0, end: 2, attrs: { b: true } },
      { start: 2, end: 4, attrs: { b: true, link: undefined } },
      { start: 1, end: 2, attrs: { i: true } },
      { start: 5, end: 5, attrs: { u: true } },
    ]),
  ).toEqual({
    text: 'abcdef',
    ranges: [
      { start: 0, end: 1, attrs: { b: true } },
      { start: 1, end: 2, attrs: { b: true, i: true } },
      { start: 2, end: 6, attrs: { b: true } },
    ],
  })
  expect(richText('ab', [{ start: 0, end: 2, attrs: { b: undefined } }])).toEqual({ text: 'ab' })
})

test('an insert past the end and a delete of other text than stands there are refused', () => {
  const target = richText('abcd')
  expect(insertWithMarks(target, { pos: 4, insert: 'e' }).text).toBe('abcde')
  expect(() => insertWithMarks(target, { pos: 5, insert: 'e' })).toThrow('Invalid insert')
  // The two characters from offset 1 on are "bc", and the error carries them as what was found.
  expect(() => deleteRange(target, { pos: 1, delete: 'bd' })).toThrow(
    expect.objectContaining({ message: 'Invalid delete', cause: expect.objectContaining({ found: 'bc' }) }),
  )
})

const range = (start: number, end: number, attrs: Attributes): TextRange => ({ start, end, attrs })

test('ranges are cut at an offset; what ends there stays before it', () => {
  const ranges = [range(0, 2, { b: true }), range(2, 5, { i: true }), range(5, 6, { u: true })]
  expect(splitRanges(ranges, 0)).toEqual([[], ranges])
  // The range that begins at the offset moves whole to the second part, counted from there: 2 to 5
  // becomes 0 to 3.
  expect(splitRanges(ranges, 2)).toEqual([[ranges[0]], [range(0, 3, { i: true }), range(3, 4, { u: true })]])
  expect(splitRanges(ranges, 3)[0]).toEqual([ranges[0], range(2, 3, { i: true })])
})

test('equal marks are joined where they touch, and only the wanted keys are kept', () => {
  expect(mergeMarkRanges([range(3, 5, { b: true }), range(0, 3, { b: true })])).toEqual([range(0, 5, { b: true })])
  const apart = [range(0, 3, { b: true }), range(4, 5, { b: true })]
  expect(mergeMarkRanges(apart)).toEqual(apart)
  // The first range has no `ins` and goes; the second loses its `b`.
  expect(mergeMarkRanges([range(0, 3, { b: true }), range(3, 4, { ins: true, b: true })], { keys: ['ins'] })).toEqual([
    range(3, 4, { ins: true }),
  ])
  expect(mergeMarkRanges([])).toBeUndefined()
})

test('changes show only where they lie in the span and are not hidden', () => {
  const ranges = [
    range(0, 2, { ins: true }),
    range(2, 4, { del: 'blue' }),
    range(4, 5, { ins: true, 'hidden-change': true }),
  ]
  // The insertion ends at 2, where the span begins, so it lies outside; the one at 4 is hidden. A
  // mark with a text as its value counts as on.
  expect(changeMarksInRange(ranges, 2, 5)).toEqual(new Set(['del']))
  expect(changeMarksInRange(ranges, 1, 3)).toEqual(new Set(['ins', 'del']))
})

test('mentions, tags and footnotes are read by their names, or as they stand without one', () => {
  // The mention covers two characters with one range, and each of them is an object of its own, so
  // the name comes out twice. Footnote `g` has no label and falls back to the asterisk.
  const target = richText('@@ # * *', [
    range(0, 2, { mention: 'm' }),
    range(3, 4, { tag: 't' }),
    range(5, 6, { footnote: 'f' }),
    range(7, 8, { footnote: 'g' }),
  ])
  const names = { mentions: { m: 'Ann' }, tags: { t: 'todo' }, footnotes: { f: '1' } }
  expect(richTextToMarkedString(target, names)).toBe('@Ann@Ann #todo 1 *')
})

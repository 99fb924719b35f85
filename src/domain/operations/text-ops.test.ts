/*
 * Checks the text operations on random texts and edits, then on a few chosen ones. The random part
 * holds them to four laws: edits made at once converge, inverses restore the text, edits cut in
 * two match the whole, and a difference leads both ways. The chosen cases settle which side
 * prevails where two edits meet.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { joinRichTexts, richText, splitRichText } from '#domain/document/rich-text'
import type { Attributes, RichText } from '#domain/document/types'
import { contentDiffOps } from './text-diff'
import { applyTextOps, completeTextOps, invertTextOps, splitTextOps } from './text-ops'
import { transformTextOps } from './transform'
import type { TextOp } from './types'

const attributes = fc.constantFrom<Attributes>({}, { b: true }, { highlight: 'blue' }, { highlight: 'red', b: true })
/**
 * An undefined value takes a mark away, so removing is tried as well as setting.
 */
const changes = fc.constantFrom<Attributes>(
  { b: true },
  { b: undefined },
  { highlight: 'red' },
  { highlight: 'green', i: true },
)
/**
 * The emoji is two units long in a JavaScript string, so a random place can also fall between its
 * halves.
 */
const character = fc.tuple(fc.constantFrom('a', 'b', 'c', '*', '😀'), attributes)

const text = fc.array(character, { maxLength: 5 }).map((characters) =>
  joinRichTexts(
    '',
    characters.map(([letters, attrs]) => richText(letters, [{ start: 0, end: letters.length, attrs }])),
  ),
)

/** A text and edits of it, made one after the other. `seed` names the inserted letters. */
const edits = (seed: string) =>
  fc
    .array(fc.tuple(fc.constantFrom('insert', 'delete', 'retain'), fc.nat(8), fc.nat(4), changes), { maxLength: 3 })
    .map((steps) => (start: RichText): TextOp[] => {
      // Each step is made for the text that the steps before it left, so the list holds only when
      // applied in order.
      let current = start
      return steps.flatMap(([kind, place, span, attrs], index) => {
        // The extra one allows a place at the very end: in a text of length 3, 7 becomes 3, and
        // the span shrinks to 0.
        const pos = place % (current.text.length + 1)
        const length = Math.min(span, current.text.length - pos)
        const op: TextOp =
          kind === 'insert'
            ? { pos, insert: seed + index, attrs }
            : kind === 'delete'
              ? { pos, delete: current.text.slice(pos, pos + length) }
              : { pos, retain: length, attrs }
        // Completing adds the marks of deleted text and the old values of changed marks; without
        // them the inverses below could not restore the formatting.
        const complete = completeTextOps(current, [op])
        current = applyTextOps(current, complete)
        return complete
      })
    })

/**
 * The fixed seed makes a failing case come back on the next run.
 */
const runs = { numRuns: 3000, seed: 1 }

test('two people who edit one text at once end with the same text', () => {
  fc.assert(
    fc.property(text, edits('x'), edits('y'), (start, makeFirst, makeSecond) => {
      const first = makeFirst(start)
      const second = makeSecond(start)
      // Each list comes back rewritten to follow the other one, which is why they are applied
      // crosswise below.
      const [firstAfter, secondAfter] = transformTextOps(first, second)
      expect(applyTextOps(applyTextOps(start, first), secondAfter)).toEqual(
        applyTextOps(applyTextOps(start, second), firstAfter),
      )
    }),
    runs,
  )
})

test('edits and their inverses lead back to the text, marks included', () => {
  fc.assert(
    fc.property(text, edits('x'), (start, make) => {
      const ops = make(start)
      expect(applyTextOps(applyTextOps(start, ops), invertTextOps(ops))).toEqual(start)
    }),
    runs,
  )
})

test('edits cut in two do to the halves what they do to the whole', () => {
  fc.assert(
    fc.property(text, edits('x'), fc.nat(8), (start, make, place) => {
      const cut = place % (start.text.length + 1)
      const ops = make(start)
      // `cut` counts in the text before the edits, `offset` in the text after them. With 'abcd'
      // cut at 2 and 'x0' inserted at 1, the offset is 4 and the halves are 'ax0b' and 'cd'.
      const { before, after, offset } = splitTextOps(ops, cut)
      const [left, right] = splitRichText(start, cut)
      expect([applyTextOps(left, before), applyTextOps(right, after)]).toEqual(
        splitRichText(applyTextOps(start, ops), offset),
      )
    }),
    runs,
  )
})

test('the difference of two texts turns one into the other, and back', () => {
  fc.assert(
    fc.property(text, text, (from, to) => {
      // The way back works from the same operations, so they must carry the deleted marks and the
      // old values themselves.
      const ops = contentDiffOps(from, to)
      expect(applyTextOps(from, ops)).toEqual(to)
      expect(applyTextOps(to, invertTextOps(ops))).toEqual(from)
    }),
    runs,
  )
})

describe('when two edits meet', () => {
  const meet = (start: string, first: TextOp, second: TextOp) => {
    // Both orders are played and must agree before the result is returned, so a case needs to
    // state only one outcome.
    const [firstAfter, secondAfter] = transformTextOps([first], [second])
    const result = applyTextOps(richText(start), [first, ...secondAfter])
    expect(applyTextOps(richText(start), [second, ...firstAfter])).toEqual(result)
    return result
  }

  // In the last case both delete 'bc'. After the first delete only 'd' remains, so the second
  // shrinks to that letter and the text ends up empty.
  test.each<[string, string, TextOp, TextOp, string]>([
    ["at one place the second's text stands in front", 'ab', { pos: 1, insert: '1' }, { pos: 1, insert: '2' }, 'a21b'],
    ['text typed inside a deleted span stays', 'abcd', { pos: 2, insert: 'x' }, { pos: 1, delete: 'bc' }, 'axd'],
    ['text typed at its edge stays', 'abcd', { pos: 1, insert: 'x' }, { pos: 1, delete: 'bc' }, 'axd'],
    ['deletes take only once what they share', 'abcd', { pos: 0, delete: 'abc' }, { pos: 1, delete: 'bcd' }, ''],
  ])('%s', (_rule, start, first, second, result) => {
    expect(meet(start, first, second).text).toBe(result)
  })

  test('for one mark the second value wins, and text typed at the end of a span takes its marks', () => {
    const bold: TextOp = { pos: 0, retain: 2, attrs: { b: true, highlight: 'red' } }
    // The spans share only the 'b' at 1. There the second edit removes the highlight but leaves
    // the bold, which it doesn't mention; the 'a' keeps both marks.
    expect(meet('abc', bold, { pos: 1, retain: 2, attrs: { highlight: undefined } }).ranges).toEqual([
      { start: 0, end: 1, attrs: { b: true, highlight: 'red' } },
      { start: 1, end: 2, attrs: { b: true } },
    ])
    // The bold span ends at 2, just where 'x' is typed, and grows to 3 in either order.
    expect(meet('abc', bold, { pos: 2, insert: 'x' }).ranges).toEqual([{ start: 0, end: 3, attrs: bold.attrs }])
  })

  test('deletes that disagree about their text are refused', () => {
    // Both cover place 1, but one expects 'b' there and the other 'x', so they cannot rest on the
    // same text.
    expect(() => transformTextOps([{ pos: 0, delete: 'ab' }], [{ pos: 1, delete: 'xc' }])).toThrow('wrong subdelete')
  })
})

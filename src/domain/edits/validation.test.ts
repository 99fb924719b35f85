/*
 * Damages documents in known and in generated ways, applies the repair operations and checks that
 * validation finds nothing more. Each state is built from an order and some overriding fields, so
 * a case states only what is wrong with it. Most expectations compare the text read in order,
 * which shows that lines survive, stand where they stood and appear once. The last test generates
 * the damage and also demands that a second repair has nothing to do.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import {
  type DocumentState,
  documentOrders,
  mainOrder,
  orderIds,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import { applyOps, transformBatches } from '#domain/operations'
import { repairOps, validateOrder, validateParagraphs } from './validation'

/**
 * These have the shape of UUIDs, unlike "x" and "y", which stand for ids that are none. Their
 * first letter serves as the paragraph's text.
 */
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((letter) => `${letter.repeat(8)}-0000-4000-8000-000000000000`) as [
  string,
  string,
  string,
  string,
]

/**
 * Paragraphs exist for a, b, c, "x" and "y" but not for d, so an id of d is a link to something
 * missing, even if fields are given for it.
 */
const stateOf = (
  order: readonly string[],
  fields: Readonly<Record<string, Partial<Paragraph>>> = {},
): DocumentState => ({
  document: {
    order,
    paragraphs: Object.fromEntries(
      [a, b, c, 'x', 'y'].map((id) => [id, { id, kind: 'action', content: { text: id[0]! }, ...fields[id] }]),
    ),
  },
})
const repaired = (state: DocumentState) => applyOps(state, repairOps(state))
const textOf = (state: DocumentState) =>
  paragraphsOfOrder(state)
    .map(({ content }) => content?.text)
    .join('')

describe('an order', () => {
  // Repeated ids keep their first place: a, b, a, c, b, c reads "abc". The rows without a usable
  // paragraph read as empty text, yet the main order must still pass validation afterwards.
  test.each([
    ['is sound', [a, b, c], 'abc'],
    ['holds ids twice', [a, b, a, c, b, c], 'abc'],
    ['holds ids of missing paragraphs', [d, a, d, b], 'ab'],
    ['holds nothing but missing paragraphs', [d], ''],
    ['is empty', [], ''],
    ['holds ids that are none', ['x', a, 'y', 'x', b], 'xayb'],
  ])('that %s is repaired', (_, order, text) => {
    const state = repaired(stateOf(order))
    expect(textOf(state)).toBe(text)
    expect(validateOrder(state, mainOrder)).toEqual([])
  })

  test('only the main one must not be empty', () =>
    expect(validateOrder(stateOf([a]), ['document', 'stash'])).toEqual([]))
})

describe('paragraphs', () => {
  test('share no beat, and link to none that is gone', () => {
    // The first of two paragraphs with the same beat keeps it; the link to d goes because no such
    // paragraph exists.
    const state = repaired(stateOf([a, b, c], { [a]: { beatId: 'x' }, [b]: { beatId: 'x' }, [c]: { beatId: d } }))
    expect(paragraphsOfOrder(state).map(({ beatId }) => beatId)).toEqual(['x', undefined, undefined])
  })

  test('have the texts that their kind needs, and sound ones', () => {
    // A rich text nested where a plain string belongs; the cast is needed to get it past the
    // types.
    const nested = { text: { text: 'Title' } } as unknown as { text: string }
    const state = repaired(
      stateOf([a, b, c], {
        [a]: { kind: 'dual', character: { text: 'ANNA' }, rightContent: { text: '' } },
        [b]: { kind: 'scene', content: undefined, title: nested },
        [c]: { content: { text: 'c\nd', ranges: [{ start: 1, end: 9, attrs: { b: true } }] } },
      }),
    )
    // The line break becomes a space, and the range that ended at 9 is cut to the three characters
    // of "c d". Fields not named here are not compared.
    expect(paragraphsOfOrder(state)).toMatchObject([
      { character: { text: 'ANNA' }, rightCharacter: { text: '' } },
      { content: { text: '' }, title: { text: 'Title' } },
      { content: { text: 'c d', ranges: [{ start: 1, end: 3 }] } },
    ])
  })
})

test('two who mend the same document at once leave each line there once', () => {
  const state = stateOf([a, 'x', 'y', b])
  const [first, second] = [repairOps(state), repairOps(state)]
  // Both repairs start from the same state, so the second has to be transformed over the first
  // before it can follow it.
  const [, own] = transformBatches([first], [second])
  expect(textOf(applyOps(state, [...first, ...own.flat()]))).toBe('axyb')
})

test('whatever is damaged, the repair mends it once and for all', () => {
  const id = fc.constantFrom(a, b, c, d, 'x', 'y')
  // No key is required, so a paragraph may have any mix of these faults. Its order may name itself
  // or missing ids, and the range reaches past both ends of the one-letter text.
  const damage = fc.record(
    {
      beatId: id,
      kind: fc.constantFrom('scene', 'dual', 'action'),
      content: fc.constantFrom(undefined, { text: 'q', ranges: [{ start: -1, end: 4, attrs: { b: true as const } }] }),
      order: fc.array(id, { maxLength: 3 }),
    },
    { requiredKeys: [] },
  )
  fc.assert(
    fc.property(fc.array(id, { maxLength: 6 }), fc.dictionary(id, damage), (order, fields) => {
      const state = repaired(stateOf(order, fields))
      // The orders are collected after the repair, so nested ones are validated along with the
      // main one.
      const problems = documentOrders(state.document!).flatMap((path) => [
        ...validateOrder(state, path),
        ...validateParagraphs(state, path),
      ])
      expect(problems).toEqual([])
      // Repairing a repaired document must yield no operations.
      expect(repairOps(state)).toEqual([])
      expect(orderIds(state).length).toBeGreaterThan(0)
    }),
    { seed: 1 },
  )
})

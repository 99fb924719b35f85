/*
 * Checks that carrying out a long list of operations in one go gives what carrying them out singly
 * gives. The property tests build each operation against a reference that already has the earlier
 * ones in it, then run the finished list over a fresh draft and compare both the values and the
 * operations that carryOut returns. Two tests with fixed ids then look at how a scattered move is
 * completed and how a large removal is compiled.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { type DocumentState, mainOrder, type OrderPath, type RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { valueAt } from '#domain/paths'
import { carryOut } from './agreement'
import { applyOps, compileOps } from './compile'
import { completeOps } from './complete'
import { Draft } from './path-ops'
import type { ParagraphOp, TextOp } from './types'

const ids = Array.from({ length: 80 }, (_, index) => `p${index}`)
const paragraphs = Object.fromEntries([...ids, 's'].map((id) => [id, { id, kind: 'action' }]))
const state: DocumentState = { document: { order: ids, stash: ['s'], notes: [], paragraphs } }
const stash = ['document', 'stash']
const list = fc.constantFrom<OrderPath>(mainOrder, stash, ['document', 'notes'])
const picked = fc.uniqueArray(fc.constantFrom(...ids), { minLength: 1, maxLength: 5 })

test('many moves at once do the same as one after the other, within a list and between several', () => {
  const moves = fc.array(fc.record({ wanted: picked, place: fc.nat() }), { minLength: 10, maxLength: 60 })
  const turns = fc.array(fc.record({ fromPath: list, toPath: list, moves }), { minLength: 2, maxLength: 5 })
  fc.assert(
    fc.property(turns, (all) => {
      let oneByOne = state
      const idsAt = (path: OrderPath) => valueAt(oneByOne, path) as readonly Id[]
      // An operation has to fit the lists as its predecessors left them, so each is applied to
      // oneByOne before the next is made.
      const ops = all.flatMap(({ fromPath, toPath, moves: some }) =>
        some.flatMap(({ wanted, place }): ParagraphOp[] => {
          // A picked id may have left this list in an earlier move.
          const moved = wanted.filter((id) => idsAt(fromPath).includes(id))
          if (moved.length === 0) return []
          const others = idsAt(toPath).filter((id) => !moved.includes(id))
          // With 3 others, 7 % 4 - 1 is 2, behind the last; 4 % 4 - 1 is -1, which finds nothing,
          // and undefined means the front.
          const toAfter = others[(place % (others.length + 1)) - 1]
          const op: ParagraphOp = ['paragraphs/move', { ids: moved, fromPath, toPath, toAfter }]
          oneByOne = applyOps(oneByOne, [op])
          return [op]
        }),
      )
      expect(applyOps(state, ops)).toEqual(oneByOne)
      const [fast, slow] = [new Draft(state), new Draft(state)]
      expect(carryOut(fast, ops)).toEqual(ops.flatMap((op) => carryOut(slow, [op])))
      expect([fast.value, slow.value]).toEqual([oneByOne, oneByOne])
    }),
    { seed: 1 },
  )
})

const marks = fc.constantFrom({ b: true } as const, { i: true } as const, {})
const span = fc.record({ kind: fc.constantFrom('insert', 'delete', 'retain'), at: fc.nat(), length: fc.nat(90), marks })
type Span = typeof span extends fc.Arbitrary<infer T> ? T : never

test('many changes of some texts do the same as one after the other, and carry the same with them', () => {
  // Bold alternates with underlined, so neighbouring letters differ in their marks and a later
  // change of several letters reaches across many runs.
  const letters = Array.from({ length: 300 }, (_, index): TextOp => {
    return { pos: index, insert: 'abc'[index % 3]!, attrs: index % 2 === 0 ? { b: true } : { u: true } }
  })
  const texts = ['p0', 'p1'].flatMap((id) => [{ id }, { id, field: 'title' }])
  const start = applyOps(
    state,
    texts.map((text) => ['change-content', { ...text, textOps: letters }]),
  )
  const spans = fc.array(span, { minLength: 5, maxLength: 30 })
  const turns = fc.array(fc.record({ text: fc.constantFrom(...texts), spans }), { minLength: 2, maxLength: 3 })
  fc.assert(
    fc.property(turns, (all) => {
      const [slow, expected] = [new Draft(start), [] as ParagraphOp[]]
      const change = ({ id, field }: { id: Id; field?: string }, { kind, at, length, marks: attrs }: Span) => {
        // Read from slow, which already has the earlier changes: a position or a deleted text is
        // only right for the text as they left it.
        const { text } = slow.value.document!.paragraphs[id]![field ?? 'content'] as RichText
        // The extra 1 lets a change fall at the very end: in 300 letters, 300 stays 300 and 301
        // becomes 0. At the end found is empty, so a delete or retain there covers nothing.
        const pos = at % (text.length + 1)
        const found = text.slice(pos, pos + length)
        const textOp: TextOp =
          kind === 'insert'
            ? { pos, insert: 'xyz', attrs }
            : kind === 'delete'
              ? { pos, delete: found.slice(0, 8) }
              : { pos, retain: found.length, attrs }
        const op: ParagraphOp = ['change-content', { id, ...(field && { field }), textOps: [textOp] }]
        expected.push(...carryOut(slow, [op]))
        return op
      }
      const ops = all.flatMap(({ text, spans: some }) => some.map((one) => change(text, one)))
      const fast = new Draft(start)
      expect(carryOut(fast, ops)).toEqual(expected)
      expect(fast.value).toEqual(slow.value)
    }),
    { seed: 1 },
  )
})

test('what was picked here and there moves behind its new neighbour, in the given sequence and only once', () => {
  const scattered = ids.filter((_, index) => index % 2 === 0)
  const left = ids.filter((_, index) => index % 2 === 1)
  const moved = (params: object) => {
    // With p0 given twice, 41 ids name 40 paragraphs. No two of them are neighbours, and 40
    // operations are expected.
    const ops = completeOps(state, [['paragraphs/move', { ids: [...scattered, 'p0'], ...params } as never]])
    expect(ops).toHaveLength(scattered.length)
    return applyOps(state, ops).document!
  }
  expect(moved({ toAfter: 'p79' }).order).toEqual([...left, ...scattered])
  expect(moved({ toPath: stash, toAfter: 's' })).toMatchObject({ order: left, stash: ['s', ...scattered] })
})

test('however many paragraphs leave, their order changes once', () => {
  const removal: ParagraphOp = ['remove-paragraphs-after', { paragraphs: ids.map((id) => ({ id, kind: 'action' })) }]
  // The path is compared by identity, so an equal copy of mainOrder would not be counted and the
  // test would fail.
  const changes = compileOps(state, [removal]).filter(({ path }) => path === mainOrder)
  expect([changes.length, applyOps(state, [removal]).document?.order]).toEqual([1, []])
})

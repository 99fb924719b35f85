import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { DocumentState } from '#domain/document/types'
import { carryOut } from './agreement'
import { applyOps } from './compile'
import { completeOps } from './complete'
import { Draft } from './path-ops'
import type { ParagraphOp, TextOp } from './types'

const ids = Array.from({ length: 80 }, (_, index) => `p${index}`)
const state: DocumentState = {
  document: { order: ids, stash: ['s'], paragraphs: Object.fromEntries(ids.map((id) => [id, { id, kind: 'action' }])) },
}
const stash = ['document', 'stash']
const place = fc.option(fc.constantFrom(...ids), { nil: undefined })
const picked = fc.uniqueArray(fc.constantFrom(...ids), { minLength: 1, maxLength: 5 })

test('many moves at once do the same as one after the other', () => {
  const moves = fc.array(fc.record({ ids: picked, toAfter: place }), { minLength: 30, maxLength: 40 })
  fc.assert(
    fc.property(moves, (list) => {
      const ops = list
        .filter(({ ids: moved, toAfter }) => !moved.includes(toAfter ?? ''))
        .map((params): ParagraphOp => ['paragraphs/move', params])
      const oneByOne = ops.reduce((before, op) => applyOps(before, [op]), state)
      expect(applyOps(state, ops)).toEqual(oneByOne)
    }),
    { seed: 1 },
  )
})

const marks = fc.constantFrom({ b: true } as const, { i: true } as const, {})
const span = fc.record({ kind: fc.constantFrom('insert', 'delete', 'retain'), at: fc.nat(), length: fc.nat(90), marks })

test('many changes of one text do the same as one after the other, and carry the same with them', () => {
  const letters = Array.from({ length: 300 }, (_, index): TextOp => {
    return { pos: index, insert: 'abc'[index % 3]!, attrs: index % 2 === 0 ? { b: true } : { u: true } }
  })
  const start = applyOps(state, [['change-content', { id: 'p0', textOps: letters }]])
  fc.assert(
    fc.property(fc.array(span, { minLength: 30, maxLength: 60 }), (spans) => {
      const [slow, expected] = [new Draft(start), [] as ParagraphOp[]]
      const ops = spans.map(({ kind, at, length, marks: attrs }): ParagraphOp => {
        const { text } = slow.value.document!.paragraphs['p0']!.content!
        const pos = at % (text.length + 1)
        const found = text.slice(pos, pos + length)
        const change: TextOp =
          kind === 'insert'
            ? { pos, insert: 'xyz', attrs }
            : kind === 'delete'
              ? { pos, delete: found.slice(0, 8) }
              : { pos, retain: found.length, attrs }
        const op: ParagraphOp = ['change-content', { id: 'p0', textOps: [change] }]
        expected.push(...carryOut(slow, [op]))
        return op
      })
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
    const ops = completeOps(state, [['paragraphs/move', { ids: [...scattered, 'p0'], ...params } as never]])
    expect(ops).toHaveLength(scattered.length)
    return applyOps(state, ops).document!
  }
  expect(moved({ toAfter: 'p79' }).order).toEqual([...left, ...scattered])
  expect(moved({ toPath: stash, toAfter: 's' })).toMatchObject({ order: left, stash: ['s', ...scattered] })
})

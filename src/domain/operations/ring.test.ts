/*
 * Checks that moves of paragraphs give the right order, on one document of 80 paragraphs and a
 * second list. The first test compares many moves applied in one call with the same moves applied
 * singly, the second sends a scattered choice through `completeOps` and then `applyOps`.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { DocumentState } from '#domain/document/types'
import { applyOps } from './compile'
import { completeOps } from './complete'
import type { ParagraphOp } from './types'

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
      // A move behind one of its own paragraphs is dropped before both ways run, so they get the
      // same list.
      const ops = list
        .filter(({ ids: moved, toAfter }) => !moved.includes(toAfter ?? ''))
        .map((params): ParagraphOp => ['paragraphs/move', params])
      const oneByOne = ops.reduce((before, op) => applyOps(before, [op]), state)
      expect(applyOps(state, ops)).toEqual(oneByOne)
    }),
  )
})

test('what was picked here and there moves behind its new neighbour, in the given sequence and only once', () => {
  const scattered = ids.filter((_, index) => index % 2 === 0)
  const left = ids.filter((_, index) => index % 2 === 1)
  const moved = (params: object) => {
    const ops = completeOps(state, [['paragraphs/move', { ids: [...scattered, 'p0'], ...params } as never]])
    // `p0` is named twice: 41 ids come in, and 40 operations must come out, one for each
    // paragraph.
    expect(ops).toHaveLength(scattered.length)
    return applyOps(state, ops).document!
  }
  expect(moved({ toAfter: 'p79' }).order).toEqual([...left, ...scattered])
  expect(moved({ toPath: stash, toAfter: 's' })).toMatchObject({ order: left, stash: ['s', ...scattered] })
})

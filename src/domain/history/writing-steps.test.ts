/*
 * Feeds single-letter changes to the grouping and compares the text that each step adds up to.
 */
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { writingSteps } from './writing-steps'

/**
 * Letters come 300 ms apart, well within both time limits.
 */
const letters = (accountId: string, id: string, text: string, start: number) =>
  text.split('').map((insert, pos) => ({
    accountId,
    time: start + 300 * pos,
    ops: [['change-content', { id, textOps: [{ pos, insert }] }] satisfies ParagraphOp],
  }))

const enter = (accountId: string, id: string, next: string, time: number) => {
  const secondParagraph = newParagraph('action', { withId: next })
  return { accountId, time, ops: [['split', { id, cutOps: [], secondParagraph }] satisfies ParagraphOp] }
}

const told = (changes: Parameters<typeof writingSteps>[0]) =>
  writingSteps(changes).map(({ ops }) =>
    ops.map(([kind, params]) => (kind === 'change-content' ? Object(params.textOps[0]).insert : `(${kind})`)).join(''),
  )

// The split opens a step that the typing in b joins. "No." goes back to a, another paragraph, and
// "Later." comes more than a minute after it, so both begin anew.
test('what somebody writes in one go is one step, and the next line another one', () => {
  expect(
    told([
      ...letters('ines', 'a', 'golf comes.', 0),
      enter('ines', 'a', 'b', 4_000),
      ...letters('ines', 'b', 'Rain.', 5_000),
      ...letters('ines', 'a', 'No.', 8_000),
      ...letters('ines', 'a', 'Later.', 200_000),
    ]),
  ).toEqual(['golf comes.', '(split)Rain.', 'No.', 'Later.'])
})

// Tom's first letter comes 100 ms after the one by Ines, under the two seconds that let a second
// writer join.
test('two who write at the same time take one step', () => {
  const [ines, tom] = [letters('ines', 'a', 'Rain.', 0), letters('tom', 'b', 'Wind.', 100)]
  expect(told(ines.flatMap((change, index) => [change, tom[index]!]))).toEqual(['RWaiinnd..'])
})

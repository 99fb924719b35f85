/*
 * Tests how a workflow is checked and walked, and how its conditions are evaluated. Small builders
 * make the steps, `checkWorkflow` has to accept a workflow before `nextStep` can walk it, and
 * faulty ones have to throw. The last table runs conditions alone, without a workflow.
 */
import { expect, test } from 'vitest'
import { type Condition, holds, isCondition } from './conditions'
import { checkWorkflow, nextStep, type Step, type Workflow } from './workflow'

const question = (id: string, next: string): Step<string> => ({ id, kind: 'question', question: `${id}?`, next })
const exit = (id: string, data?: object): Step<string> => ({
  id,
  kind: 'exit',
  next: null,
  ...(data && { data: { ...data } }),
})
/**
 * The list alternates condition and destination and ends with the fallback.
 */
const branch = (id: string, ...list: (Condition | string)[]): Step<string> => ({
  id,
  kind: 'branch',
  next: { if: list },
})
/**
 * The first step given is the entry, so at least one is needed.
 */
const workflow = (...steps: Step<string>[]): Workflow<string> => ({ version: 2, id: 'w', entry: steps[0]!.id, steps })

const writes: Condition = { '===': [{ var: 'purpose' }, 'write'] }

test('the way depends on the answers, and ends with what its exit says', () => {
  const checked = checkWorkflow(
    workflow(
      question('purpose', 'fork'),
      branch('fork', writes, 'genre', 'desk'),
      question('genre', 'page'),
      exit('page', { to: 'page' }),
      exit('desk', { to: 'desk' }),
    ),
  )
  // Two questions lie ahead of 'purpose' and one ahead of 'genre', counting the step itself. So
  // progress is 1 - 2/2 = 0, then 1 - 1/2 = 0.5.
  expect(nextStep(checked, {})).toEqual({ question: 'purpose?', id: 'purpose', progress: 0 })
  expect(nextStep(checked, { purpose: 'write' })).toEqual({ question: 'genre?', id: 'genre', progress: 0.5 })
  expect(nextStep(checked, { purpose: 'write', genre: 'noir' })).toEqual({ result: { to: 'page' } })
  expect(nextStep(checked, { purpose: 'read' })).toEqual({ result: { to: 'desk' } })
})

// Each message is only a part of the error's text. The two branches fail differently: the first
// list has two parts and so no fallback, the second has the right length but a `===` with one
// operand.
test.each<[string, Workflow<string>]>([
  ['must be unique', workflow(exit('a'), exit('a'))],
  ['entry does not exist', { ...workflow(exit('a')), entry: 'b' }],
  ['destination does not exist', workflow(question('a', 'nowhere'))],
  ['contains a cycle', workflow(question('a', 'b'), question('b', 'a'))],
  ['unreachable steps. (b)', workflow(exit('a'), exit('b'))],
  ['and a fallback', workflow(branch('a', writes, 'b'), exit('b'))],
  ['and a fallback', workflow(branch('a', { '===': [1] } as unknown as Condition, 'b', 'b'), exit('b'))],
])('a workflow in which somebody gets lost is refused: %s', (message, wrong) => {
  expect(() => checkWorkflow(wrong)).toThrow(message)
})

// An unanswered path counts as null unless it brings its own default, as 'x' does here.
test.each<[Condition, boolean]>([
  [{ '===': [1, '1'] }, false],
  [{ '===': [{ var: 'nobody' }, null] }, true],
  [{ '===': [{ var: ['nobody', 'x'] }, 'x'] }, true],
  [{ '===': [{ var: 'people.0.name' }, 'Ida'] }, true],
  [{ and: [true, { '!': [{ or: [false, false] }] }] }, true],
])('%j is %s', (condition, expected) => {
  expect(isCondition(condition)).toBe(true)
  expect(holds(condition, { people: [{ name: 'Ida' }] })).toBe(expected)
})

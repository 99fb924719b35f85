import { type Condition, holds, isCondition } from './conditions'

/** Condition, where it leads, the next condition …, and where everybody else goes. */
type Branch = { if: readonly (Condition | string)[] }

/** One stop on the way through some questions. `Q` is what a question says. */
export type Step<Q> =
  | { id: string; kind: 'question'; question: Q; next: string }
  | { id: string; kind: 'branch'; next: Branch }
  | { id: string; kind: 'exit'; next: null; data?: Readonly<Record<string, unknown>> }

export interface Workflow<Q> {
  version: 2
  id: string
  entry: string
  steps: readonly Step<Q>[]
}

interface Way {
  to: string
  /** Absent on the last way, which is for everybody else. */
  when?: Condition
}

const isId = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

function waysFrom<Q>({ id, next }: Step<Q>): Way[] {
  if (next === null) return []
  if (typeof next === 'string') return [{ to: next }]
  const { if: list } = next
  const isRight = list.length >= 3 && list.length % 2 === 1
  const fits = list.every((part, index) =>
    index % 2 === 1 || index === list.length - 1 ? isId(part) : isCondition(part),
  )
  if (!isRight || !fits)
    throw new Error(`Branches require JSON Logic conditions, destination IDs, and a fallback. (${id})`)
  return list.flatMap((part, index) => {
    if (index === list.length - 1) return { to: part as string }
    return index % 2 === 1 ? { to: part as string, when: list[index - 1] as Condition } : []
  })
}

/** A workflow that leads somewhere from everywhere, and how many questions lie ahead of each step. */
export interface CheckedWorkflow<Q> {
  entry: string
  steps: ReadonlyMap<string, Step<Q>>
  ahead: ReadonlyMap<string, number>
}

/** Refuses a workflow in which somebody could get lost. */
export function checkWorkflow<Q>({ version, id, entry, steps }: Workflow<Q>): CheckedWorkflow<Q> {
  if (version !== 2 || !isId(id) || steps.length === 0 || !steps.every((step) => isId(step.id)))
    throw new Error('Invalid workflow identity or step IDs.')
  const byId = new Map(steps.map((step) => [step.id, step]))
  if (byId.size < steps.length) throw new Error('Workflow step IDs must be unique.')
  if (!byId.has(entry)) throw new Error('Workflow entry does not exist.')

  const ahead = new Map<string, number>()
  const onTheWay = new Set<string>()
  function count(stepId: string): number {
    const known = ahead.get(stepId)
    if (known !== undefined) return known
    const step = byId.get(stepId)
    if (!step) throw new Error(`Workflow destination does not exist. (${stepId})`)
    if (onTheWay.has(stepId)) throw new Error(`Workflow contains a cycle. (${stepId})`)
    onTheWay.add(stepId)
    const questions = waysFrom(step).reduce((sum, { to }) => sum + count(to), step.kind === 'question' ? 1 : 0)
    onTheWay.delete(stepId)
    ahead.set(stepId, questions)
    return questions
  }
  count(entry)
  const unreached = steps.filter((step) => !ahead.has(step.id)).map((step) => step.id)
  if (unreached.length > 0) throw new Error(`Workflow contains unreachable steps. (${unreached.join(', ')})`)
  return { entry, steps: byId, ahead }
}

export type NextStep<Q> = { question: Q; id: string; progress: number } | { result: Readonly<Record<string, unknown>> }

/** The first question on the way that has no answer yet, or what the way ends with. Answers stand by their questions' ids. */
export function nextStep<Q>(workflow: CheckedWorkflow<Q>, answers: Readonly<Record<string, unknown>>): NextStep<Q> {
  const { entry, steps, ahead } = workflow
  let step = steps.get(entry)!
  while (step.kind !== 'exit') {
    if (step.kind === 'question' && answers[step.id] === undefined)
      return { question: step.question, id: step.id, progress: 1 - ahead.get(step.id)! / ahead.get(entry)! }
    const way = waysFrom(step).find(({ when }) => when === undefined || holds(when, answers))!
    step = steps.get(way.to)!
  }
  return { result: step.data ?? {} }
}

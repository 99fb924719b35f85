import type { Calls, Commands, DataAnswer, Queries, Query, QueryName, Topic } from '#protocol'
import { isQueryName, queryPath } from '#protocol'
import type { Shape } from '#protocol/shape'
import { draftIdOf } from './access'
import { logCall } from './audit'
import { type Context, ownTurn } from './context'
import { checked, notFound, Refusal } from './refusal'
import type { DraftRow } from './store/rows'
import { readingTime } from './views/reading-time'

type Callable = Calls & Commands
export type CallableName = keyof Callable
type Params<N extends CallableName> = Callable[N]['params']
/** Nothing has to be answered where there are no fields for it. */
// biome-ignore lint/suspicious/noConfusingVoidType: a function that answers nothing returns it
type Answer<N extends CallableName> = [keyof Callable[N]['answer']] extends [never] ? void : Callable[N]['answer']

interface CallDefinition<N extends CallableName, Subject, Prepared> {
  params: Shape<Params<N>>
  /** Refuses who may not, and answers what it looked at, so that `run` need not read it again. */
  right: (context: Context, params: Params<N>) => Subject
  /** Slow work that touches no data: hashing, drawing, asking other services. Nothing when there is none this time. */
  prepare?: (context: Context, params: Params<N>, subject: Subject) => Promise<Prepared> | undefined
  run: (context: Context, params: Params<N>, subject: Subject, prepared: Prepared) => Answer<N>
}

export interface AnyCall<N extends string = string, out Checked = unknown> {
  name: N
  /** Never there; carries the type of what is checked. */
  readonly checks?: Checked
  perform(context: Context, params: unknown): Promise<object>
}

export interface AnyQuery<N extends string = string> {
  name: N
  read(context: Context, query: Query): unknown
}

type QueryValue<N extends QueryName> = Queries[N]['value']

/**
 * Everything that `work` writes is stored together or not at all. Only when it is on the disk others hear of it, and the
 * answer goes out with all records that changed. What is carried out first is told first.
 */
export async function carryOut<T>(context: Context, work: () => T): Promise<T & DataAnswer> {
  const answer = context.write(work)
  await ownTurn(context.services)
  context.settle()
  return { ...answer, ...(await context.answered()) }
}

type Leaf = string | number | boolean | ReadonlySet<unknown> | readonly unknown[]
type KeyOf<T> = T extends unknown ? keyof T : never
type At<T, K> = T extends unknown ? (K extends keyof T ? NonNullable<T[K]> : never) : never
/** The fields of a value, also of those within it, that a check leaves out. One written by hand says nothing of them. */
type LeftOut<Value, Checked> = unknown extends Checked
  ? never
  : Value extends Leaf
    ? never
    : string extends keyof Value
      ? never
      : {
          [K in keyof Value]-?: K extends KeyOf<Checked> ? LeftOut<NonNullable<Value[K]>, At<Checked, K>> : K
        }[keyof Value]
type LeftOutOf<C extends AnyCall, N extends CallableName> =
  Extract<C, { name: N }> extends AnyCall<N, infer Checked> ? LeftOut<Params<N>, Checked> : never
/** Calls of which pages may say more than anybody checks and reads here, each with these fields. */
export type Unheard<C extends AnyCall> = {
  [N in Extract<C['name'], CallableName> as [LeftOutOf<C, N>] extends [never] ? never : N]: LeftOutOf<C, N>
}

/** What is said about an open document needs that in memory. */
function wakeDraft<P>(context: Context, params: P, right: (context: Context, params: P) => unknown) {
  const { topic } = params as { topic?: Topic }
  const { drafts } = context.services
  if (!topic || drafts.isAwake(draftIdOf(topic) ?? '')) return undefined
  const { draft } = (right(context, params) ?? {}) as { draft?: DraftRow }
  return draft && drafts.wake(draft.id)
}

/** Something that can be asked for, through "/data" or over the socket. */
export function call<N extends CallableName, Subject = undefined, Prepared = undefined, Checked = unknown>(
  name: N,
  { params: shape, right, prepare, run }: CallDefinition<N, Subject, Prepared> & { params: Shape<Checked> },
): AnyCall<N, Checked> {
  const finish = (context: Context, params: Params<N>, prepared: Prepared, found?: { subject: Subject }) =>
    carryOut(context, () => {
      const { subject } = found ?? { subject: right(context, params) }
      const answer = run(context, params, subject, prepared)
      logCall(context, name, params as object)
      return answer
    })
  const begin = (context: Context, params: Params<N>) => {
    const found = prepare && { subject: right(context, params) }
    const preparing = found && prepare(context, params, found.subject)
    // In the same moment nobody's right can have changed.
    if (!preparing) return finish(context, params, undefined as Prepared, found)
    return preparing.then((prepared) => finish(context, params, prepared))
  }
  return {
    name,
    perform(context, value) {
      const params = checked(shape, value)
      const waking = wakeDraft(context, params, right)
      return waking ? waking.then(() => begin(context, params)) : begin(context, params)
    },
  }
}

/** Something that the page reads and keeps; `read` checks the right by what it finds. */
export function query<N extends QueryName>(
  name: N,
  args: Shape<Readonly<Queries[N]['args']>>,
  read: (context: Context, ...args: Readonly<Queries[N]['args']>) => QueryValue<N> | Promise<QueryValue<N>>,
): AnyQuery<N> {
  return {
    name,
    read: (context, [, ...given]) => read(context, ...checked(args, given)),
  }
}

/** The one table of everything that can be asked; refuses a second owner of a name. */
export class CallTable {
  private readonly calls = new Map<string, AnyCall>()
  private readonly queries = new Map<string, AnyQuery>()

  constructor(calls: readonly AnyCall[], queries: readonly AnyQuery[]) {
    const fill = <T extends { name: string }>(table: Map<string, T>, entries: readonly T[]) => {
      for (const entry of entries) {
        if (table.has(entry.name)) throw new Error(`"${entry.name}" is defined twice`)
        table.set(entry.name, entry)
      }
    }
    fill(this.calls, calls)
    fill(this.queries, queries)
  }

  perform(context: Context, name: unknown, params: unknown): object | Promise<object> {
    const found = typeof name === 'string' ? this.calls.get(name) : undefined
    if (!found) throw new Refusal('bad-request', `There is no call ${JSON.stringify(name)}.`)
    return found.perform(context, params)
  }

  async read(context: Context, asked: unknown): Promise<object> {
    const name = Array.isArray(asked) ? asked[0] : undefined
    const found = isQueryName(name) ? this.queries.get(name) : undefined
    if (!found) throw new Refusal('bad-request', `There is no query ${JSON.stringify(name)}.`)
    const readAt = readingTime()
    const value = await found.read(context, asked as Query)
    if (value === undefined) throw notFound()
    const { queryResults = [] } = await context.answered()
    return { queryResults: [...queryResults, [queryPath(asked as Query), value, readAt]] }
  }
}

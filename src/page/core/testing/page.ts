import type { ParagraphOp, PathOp } from '#domain/operations'
import { core } from '../core-feature'
import type { Feature, RegistryName } from '../registries'
import { System } from '../system'
import { type AppDb, type AppEvent, type Effects, type Events, event, type Subscriptions } from '../types'
import { uiState } from '../ui-state'

declare module '../types' {
  interface Events {
    'test-edit': { ops: readonly ParagraphOp[] }
  }
}

/** Of something large, what a test is about. */
export type Part<T> = T extends ((...args: never[]) => unknown) | ReadonlySet<unknown> | ReadonlyMap<unknown, unknown>
  ? T
  : T extends object
    ? { [K in keyof T]?: Part<T[K]> }
    : T

type Values = { [K in keyof Subscriptions]?: Part<ReturnType<Subscriptions[K]>> }

/** The state of a page on which a draft is open, with what a test is about. */
export const testState = (state: Part<AppDb> = {}): AppDb =>
  ({
    topic: ['drafts', 'd'],
    appId: 'velmorapro',
    ui: {},
    sessionState: {},
    ...state,
    env: { platform: 'other', appName: 'Velmora', version: 'test', ...state.env },
  }) as AppDb

/**
 * A page with nothing but these features. Whatever it would do outside is noted down instead; what belongs to other
 * features leads to nothing, and `values` is what their subscriptions say.
 */
export function testPage(
  tested: Partial<Feature> | readonly Partial<Feature>[],
  state: Part<AppDb> = {},
  values: Values = {},
) {
  const features: readonly Partial<Feature>[] = [core, uiState, ...[tested].flat()]
  const events: AppEvent[] = []
  const effects: Partial<Effects>[] = []
  const rest: Feature = {
    name: 'rest of the page',
    events: { 'test-edit': (_context, { ops }) => ({ docOps: ops }) },
    beforeEvent: (_system, event) => void events.push(event),
    subscriptions: Object.fromEntries(Object.entries(values).map(([name, value]) => [name, () => () => value])),
  }
  const system = new System({
    features: [
      ...features.map((feature, index) => ({ name: `feature ${index}`, ...feature, effects: undefined })),
      rest,
    ],
    db: testState(state),
  })

  let complete = features.every(({ laterEvents }) => !laterEvents)
  const { registry } = system
  /** What stands in a table for every name that none of the features has. */
  const others: Partial<Record<RegistryName, (name: string) => unknown>> = {
    events: () => (complete ? () => ({}) : undefined),
    effects: (name) => (_system: System, value: unknown) => effects.push({ [name]: value }),
    enterTopic: () => () => ({}),
    subscriptions: () => () => () => undefined,
  }
  const withOthers = (name: RegistryName) =>
    new Proxy(registry(name), {
      get: (table, key: string) => table[key as keyof typeof table] ?? others[name]?.(key),
    })
  Object.assign(system, { registry: withOthers })

  /** Does all that follows from these events at once. */
  const run = (...due: readonly AppEvent[]) => {
    due.forEach(system.dispatch)
    system.flush()
    if (system.coming) throw new Error('some handlers come later: await complete() first')
    const { fatalError } = system.db
    if (fatalError) throw new Error(fatalError.message, { cause: fatalError.details })
    const failed = effects.find(({ reportError }) => reportError?.kind === 'edit--failed')?.reportError
    if (failed) throw new Error('an edit could not be made', { cause: failed.error })
  }
  const send = <K extends keyof Events>(...sent: Parameters<typeof event<K>>) => run(event(...sent))
  return {
    system,
    read: system.read,
    get db() {
      return system.db
    },
    run,
    send,
    /** Somebody writes in the open document. */
    edit: (...ops: readonly ParagraphOp[]) => send('test-edit', { ops }),
    /** Something changes that no event of these features does. */
    change: (...changes: readonly PathOp[]) => system.store.apply(changes),
    /** What belonged to each event of this name so far. */
    heard: <K extends keyof Events>(name: K) =>
      events.flatMap((sent) => (sent[0] === name ? [sent[1] as Events[K]] : [])),
    /** Every value of an effect so far. */
    effects: <K extends keyof Effects>(name: K) =>
      effects.flatMap((effect) => (name in effect ? [effect[name] as Effects[K]] : [])),
    /** Settled when handlers are there that features keep for later. */
    complete: async () => {
      await system.complete()
      complete = true
    },
  }
}

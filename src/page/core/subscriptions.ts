import { computed, type ReadonlySignal, signal, untracked } from '@preact/signals-core'
import { isFollowed, noticed } from './followed'
import { logger } from './log'
import type { Place } from './places'
import type { Registries, RemoteSubscription, SubscriptionDefinition } from './registries'
import type { Store } from './store'
import type { AppDb, Subscribe, Subscriptions } from './types'

const log = logger('subscriptions')

type AnyDefinition = (...args: unknown[]) => SubscriptionDefinition<unknown>
type Query = readonly [name: string, ...args: unknown[]]

/** How long one reading of a remote subscription speaks for the next ones. */
const triggerWindow = 64

const isPath = (definition: SubscriptionDefinition<unknown>): definition is Place<unknown> => Array.isArray(definition)

/**
 * Turns a query into a signal that follows its value. The same query gives the same signal as long as
 * somebody follows it.
 * `fetch` is asked for every remote subscription that somebody reads.
 */
export class SubscriptionResolver {
  readonly #signals = new Map<string, ReadonlySignal<unknown>>()
  /** What developers want to see in the console: every reading, or every one that fetches. */
  readonly logged = new Set<'readings' | 'fetches'>()
  readonly #remotes = new Map<string, { definition: RemoteSubscription; triggeredAt: number }>()

  constructor(
    private readonly definitions: () => Registries['subscriptions'],
    private readonly store: Store<AppDb>,
    private readonly fetch: (definition: RemoteSubscription) => void,
  ) {}

  /** The reader follows the value, and remote values are fetched when they are missing or old. */
  readonly subscribe = ((name: keyof Subscriptions, ...args: unknown[]) =>
    this.resolve([name, ...args], true).value) as Subscribe

  /** The value as it is now. */
  readonly read = ((name: keyof Subscriptions, ...args: unknown[]) =>
    untracked(() => this.resolve([name, ...args], false).value)) as Subscribe

  resolve(query: Query, mayFetch: boolean): ReadonlySignal<unknown> {
    const key = queryKey(query)
    if (this.logged.has('readings')) log.warn('Subscription', query)
    const known = this.#signals.get(key)
    const found = known ?? this.#define(key, query)
    if (mayFetch) this.#trigger(key)
    return found
  }

  /**
   * Lets go of what nobody follows, values and places in the state alike: a long script leaves hundreds of them for each of
   * its paragraphs. Only between two events, and never while a view is being drawn.
   */
  tidy(): void {
    for (const [key, signal] of this.#signals)
      if (!isFollowed(signal)) {
        this.#signals.delete(key)
        this.#remotes.delete(key)
      }
    this.store.tidy()
  }

  #define(key: string, [name, ...args]: Query): ReadonlySignal<unknown> {
    const define = this.definitions()[name as keyof Subscriptions] as AnyDefinition | undefined
    if (!define) {
      log.error(`nobody defines the subscription '${name}'`)
      // Not kept: a wing may bring it.
      return signal(undefined)
    }
    const definition = define(...args)
    let result: ReadonlySignal<unknown>
    if (isPath(definition)) result = this.store.cursor(definition)
    else if (typeof definition === 'function') result = computed(() => definition(this.subscribe), noticed)
    else {
      this.#remotes.set(key, { definition, triggeredAt: Number.NEGATIVE_INFINITY })
      result = this.store.cursor(definition.cachePath)
    }
    this.#signals.set(key, result)
    return result
  }

  #trigger(key: string): void {
    const remote = this.#remotes.get(key)
    if (!remote) return
    if (remote.definition.notForViews) throw new Error(`cannot subscribe from view ${key}`)
    const now = Date.now()
    if (now - remote.triggeredAt <= triggerWindow) return
    remote.triggeredAt = now
    if (this.logged.has('fetches')) log.warn('Remote subscription call', remote.definition.query)
    this.fetch(remote.definition)
  }
}

function queryKey(query: Query): string {
  if (query.length === 1) return query[0]
  return query.length === 2 && typeof query[1] === 'string' ? `${query[0]} ${query[1]}` : JSON.stringify(query)
}

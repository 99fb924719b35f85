import type { Path } from '#domain/paths'
import type { TopicKind } from '#protocol'
import type { LoadTexts } from './dictionaries/translator'
import type { Place } from './places'
import type { System } from './system'
import type {
  AppDb,
  AppEvent,
  EditRule,
  EffectPerformer,
  Effects,
  EffectsMap,
  EventContext,
  Events,
  Handler,
  Interceptor,
  Modals,
  ModalView,
  Subscribe,
  SubscriptionFunction,
  Subscriptions,
  Topic,
} from './types'

/** A value that the server supplies and the state caches. */
export interface RemoteSubscription {
  query: readonly unknown[]
  cachePath: Path
  /** How old the cached value may be, in milliseconds; absent: always fetched again. */
  maxAge?: number
  /** Only events may fetch it. */
  notForViews?: boolean
  noOfflineCache?: boolean
}

/**
 * What a subscription's name stands for, once its arguments are known: a place in the state, a value derived from
 * other subscriptions, or one that the server supplies.
 */
export type SubscriptionDefinition<T> = Place<T> | ((subscribe: Subscribe) => T) | RemoteSubscription

/** What entering or leaving a kind of topic brings about. */
export type TopicEffects = (context: EventContext, topic: Topic, options: TopicOptions) => EffectsMap

export interface TopicOptions {
  init?: boolean
  force?: boolean
  noOfflineCache?: boolean
  /** Another window waits for what is left here. */
  handsOver?: boolean
}

/**
 * The tables that features fill. Each entry has one owner; a second one is refused at start. A feature that wants a
 * table of its own (sidebar tabs, settings pages, commands) adds it here by declaration merging.
 */
export interface Registries {
  events: { [K in keyof Events]?: Handler<K> }
  subscriptions: {
    [K in keyof Subscriptions]?: (
      ...args: Parameters<SubscriptionFunction<K>>
    ) => SubscriptionDefinition<ReturnType<SubscriptionFunction<K>>>
  }
  effects: { [K in keyof Effects]?: EffectPerformer<K> }
  /** What may not be done to a document in the way in which it is open. */
  editRules: Record<string, EditRule>
  /** What else comes of an event, whatever its handler returned. None needs what another one adds. */
  interceptors: Record<string, Interceptor>
  enterTopic: Partial<Record<TopicKind, TopicEffects>>
  leaveTopic: Partial<Record<TopicKind, TopicEffects>>
  modals: { [K in keyof Modals]?: ModalView<K> }
  /** Events whose parameters may hold a password, code or token: never recorded, never reported. */
  sensitiveEvents: { [K in keyof Events]?: true }
  /** State whose change makes an event follow. */
  pathWatchers: Record<string, { paths: readonly Place<unknown>[]; event: AppEvent }>
}

export type RegistryName = keyof Registries

/** Features of which nothing is loaded before somebody goes there. */
export interface Wing {
  /** The events that lead there. They wait for it. */
  doors: readonly (keyof Events)[]
  /** The kinds of topics that do so, too: an address brings what it shows. */
  topics?: readonly TopicKind[]
  load: () => Promise<readonly Feature[]>
  /** Its texts in French, which others never load. */
  french?: LoadTexts
}

/** One room's contribution: its name, its entries for the tables, and what runs beside the event loop. */
export interface Feature extends Partial<Registries> {
  name: string
  /**
   * Handlers that nobody needs before the first word is typed: they come when the page is quiet, and events that are
   * earlier wait for them. What a writer's keys bring about, and what enters a topic, belongs to `events`.
   */
  laterEvents?: () => Promise<Registries['events']>
  wing?: Wing
  /** Components that live as long as the page. Runs once, in the order of the features. */
  start?: (system: System) => void
  /** Runs before every event. What it dispatches comes first: the event finds the state with all that belongs to it. */
  beforeEvent?: (system: System, event: AppEvent) => void
  /** Runs after every event. */
  afterEvent?: (system: System) => void
  /** Hears of operations after they changed the document. */
  onDocOps?: (system: System, ops: NonNullable<EffectsMap['docOps']>, before: AppDb) => void
}

/** Keeps a feature's exact entries in its type, so that missing owners show when the page is compiled. */
export const defineFeature = <const F extends Feature>(
  feature: F & Record<Exclude<keyof F, keyof Feature>, never>,
): F => feature

export const defineEvents = <K extends keyof Events>(handlers: { [P in K]: Handler<P> }) => handlers

export const defineSubscriptions = <K extends keyof Subscriptions>(
  definitions: {
    [P in K]: (
      ...args: Parameters<SubscriptionFunction<P>>
    ) => SubscriptionDefinition<ReturnType<SubscriptionFunction<P>>>
  },
) => definitions

export const defineEffects = <K extends keyof Effects>(performers: { [P in K]: EffectPerformer<P> }) => performers

const orderOf = (entry: unknown) => (entry as { order?: number }).order ?? 0

/** One table out of all features' entries. Where these have an `order`, lower ones come first, whoever brings them. */
export function collect<R extends RegistryName>(name: R, features: readonly Feature[]): Registries[R] {
  const entries = new Map<string, unknown>()
  const owners = new Map<string, string>()
  for (const feature of features) {
    for (const [key, entry] of Object.entries(feature[name] ?? {})) {
      const owner = owners.get(key)
      if (owner !== undefined) throw new Error(`'${key}' of ${name} has two owners: ${owner} and ${feature.name}`)
      owners.set(key, feature.name)
      entries.set(key, entry)
    }
  }
  const table = Object.fromEntries([...entries].sort(([, a], [, b]) => orderOf(a) - orderOf(b))) as Registries[R]
  // Names from outside are looked up here, such as an address: 'constructor' is none unless somebody brings it.
  return Object.setPrototypeOf(table, null)
}

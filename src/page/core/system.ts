import { signal } from '@preact/signals-core'
import { newId } from '#domain/ids'
import { applyPathOps, compileOps } from '#domain/operations'
import { defaultTranslate } from './default-translate'
import { intercept, withoutEdit } from './interceptors'
import { logger } from './log'
import { set } from './places'
import { collect, type Feature, type Registries, type RegistryName } from './registries'
import { Store } from './store'
import { SubscriptionResolver } from './subscriptions'
import {
  type AppDb,
  type AppEvent,
  type DelayedEvent,
  type Dispatch,
  type Effects,
  type EffectsMap,
  type EventContext,
  type Events,
  event,
  type Handler,
  type Subscribe,
  type Translate,
} from './types'
import { localOps } from './undo'
import { whenQuiet } from './when-quiet'
import { offerAgain, Wings, withLaterEvents } from './wings'

const log = logger('events')

/** What features start beside the event loop (the channel, the local database …); they add theirs by merging. */
export interface Components {}

/** How long the loop may hold the page before it lets it paint. */
const longestRun = 12
const historyLength = 200
/** A page to which nothing has happened for so long may have slept. */
const longestQuiet = 3_000
/** Between two tries to get handlers that something waits for which nobody pressed. */
const nextTry = 10_000

/** Whether the page is at what a press of a key or of the mouse led to: the browser knows. */
const isPress = () => 'view' in ((globalThis as { event?: Event }).event ?? {})

export interface SystemOptions {
  features: readonly Feature[]
  db: AppDb
  translate?: Translate
}

/** Errors of other programs' making may fail at being read, too. */
function messageOf(error: unknown): string {
  try {
    return error instanceof Error ? error.message : ''
  } catch {
    return 'message-crashed'
  }
}

/**
 * The page's one loop: an event's handler says what should happen, rules and interceptors look at it, the effects make
 * it happen. Everything that changes the state goes through here, one event at a time.
 */
export class System {
  readonly store: Store<AppDb>
  readonly components = {} as Components
  readonly history: AppEvent[] = []
  readonly subscribe: Subscribe
  readonly read: Subscribe
  readonly subscriptions: SubscriptionResolver
  translate: Translate

  #features: readonly Feature[]
  readonly #wings = new Wings(this)
  /** Whoever reads a table while drawing draws again when a wing has come. */
  readonly #joined = signal(0)
  readonly #registries = new Map<RegistryName, Registries[RegistryName]>()
  readonly #queue: AppEvent[] = []
  /** Those that had to wait for their handlers: they come before the others. */
  readonly #late: AppEvent[] = []
  readonly #saving = new Set<AppEvent>()
  /** Handlers that didn't arrive are asked for again then. */
  #nextTry: ReturnType<typeof setTimeout> | undefined
  /** Events whose handlers haven't arrived yet. */
  #early: { event: AppEvent; isPress: boolean }[] = []
  #completing: Promise<void> | undefined
  #complete = false
  #scheduled = false
  #running = false
  #broughtForward: ReadonlySet<AppEvent[0]> | undefined
  #lastEventAt = Date.now()
  #awakeSince = 0

  constructor({ features, db, translate = defaultTranslate }: SystemOptions) {
    this.#features = features
    this.#wings.add(features)
    this.store = new Store(db)
    this.translate = translate
    this.subscriptions = new SubscriptionResolver(
      () => this.registry('subscriptions'),
      this.store,
      (definition) => this.dispatch(event('remote-query-fetch', definition)),
    )
    this.subscribe = this.subscriptions.subscribe
    this.read = this.subscriptions.read
    for (const name of ['events', 'effects', 'editRules', 'interceptors'] as const) this.registry(name)
  }

  get db(): AppDb {
    return this.store.value
  }

  /** All features' entries of one table. */
  readonly registry = <R extends RegistryName>(name: R): Registries[R] => {
    void this.#joined.value
    let found = this.#registries.get(name)
    if (!found) this.#registries.set(name, (found = collect(name, this.#features)))
    return found as Registries[R]
  }

  start(): void {
    for (const feature of this.#features) feature.start?.(this)
    whenQuiet(() => void this.complete())
  }

  /**
   * Settled when the handlers that features keep for later are there; what came before them goes on then. Where they
   * don't come, whoever pressed something is told: nothing shall open by itself when they are back at their text.
   */
  complete(): Promise<void> {
    this.#nextTry = undefined
    this.#completing ??= this.#loadLaterEvents().catch((error: unknown) => {
      log.warn('some handlers did not arrive', error)
      this.#completing = undefined
      const pressed = this.#early.flatMap(({ event, isPress }) => (isPress ? [event] : []))
      this.#early = this.#early.filter(({ isPress }) => !isPress)
      offerAgain(this, pressed)
      clearTimeout(this.#nextTry)
      this.#nextTry = this.#early.length > 0 ? setTimeout(() => void this.complete(), nextTry) : undefined
    })
    return this.#completing
  }

  /** Settled when handlers have come that events wait for; nothing while none does. */
  get coming(): Promise<void> | undefined {
    return this.#early.length > 0 ? this.#completing : undefined
  }

  async #loadLaterEvents(): Promise<void> {
    const early = this.#features
    const whole = await withLaterEvents(early)
    // A wing may have joined them meanwhile.
    this.#features = [...whole, ...this.#features.slice(early.length)]
    this.#registries.delete('events')
    this.#complete = true
    this.goOnWith(this.#early.splice(0).map(({ event }) => event))
  }

  /** Adds the features of a wing to those that the page started with. */
  join(features: readonly Feature[]): void {
    this.#features = [...this.#features, ...features]
    this.#wings.add(features)
    this.#registries.clear()
    this.#tellFeatures('start', (feature) => feature.start?.(this), features)
    this.#joined.value++
  }

  /** Puts an event at the end of the queue; it never runs inside the call. */
  readonly dispatch: Dispatch = (event) => {
    this.#queue.push(event)
    this.#runSoon(queueMicrotask)
  }

  /** What waited for its handlers has them now; nothing that was sent behind it overtakes it. */
  goOnWith(events: readonly AppEvent[]): void {
    this.#late.push(...events)
    if (events.length > 0) this.#runSoon(queueMicrotask)
  }

  /** Processes all that waits, at once: for what must be done before the next key is pressed. */
  flush(): void {
    this.#run(Number.POSITIVE_INFINITY)
  }

  dispatchLater({ event, delayMs = 0, saves }: DelayedEvent): void {
    if (!saves) {
      setTimeout(() => this.dispatch(event), delayMs)
      return
    }
    this.#saving.add(event)
    setTimeout(() => this.#saving.delete(event) && this.dispatch(event), delayMs)
  }

  /** What is about to be saved is saved now. */
  saveNow(): void {
    for (const event of this.#saving) this.dispatch(event)
    this.#saving.clear()
  }

  #runSoon(later: (run: () => void) => void): void {
    if (this.#scheduled) return
    this.#scheduled = true
    later(() => {
      this.#scheduled = false
      this.#run(longestRun)
    })
  }

  get #waits(): boolean {
    return this.#late.length + this.#queue.length > 0
  }

  #run(longest: number): void {
    if (this.#running) return
    this.#running = true
    const start = performance.now()
    try {
      while (this.#waits && performance.now() - start < longest) {
        this.process((this.#late.length > 0 ? this.#late : this.#queue).shift()!)
        this.#afterEvent()
      }
    } finally {
      // Whatever came up, the next event finds a loop that runs.
      this.#running = false
      if (this.#waits) this.#runSoon(setTimeout)
    }
  }

  #afterEvent(): void {
    this.#tellFeatures('after-event', (feature) => feature.afterEvent?.(this))
  }

  #tellFeatures(what: string, tell: (feature: Feature) => void, features = this.#features): void {
    for (const feature of features) {
      try {
        tell(feature)
      } catch (error) {
        this.#crash(error, event('noop'), `${feature.name}--${what}-crash`)
      }
    }
  }

  /** For `beforeEvent`: whatever waits of these kinds comes before the event, too, in the order in which it came. */
  bringForward(kinds: ReadonlySet<AppEvent[0]>): void {
    this.#broughtForward = kinds
  }

  #beforeEvent(event: AppEvent): void {
    const waiting = this.#queue.length
    this.#tellFeatures('before-event', (feature) => feature.beforeEvent?.(this, event))
    const kinds = this.#broughtForward
    this.#broughtForward = undefined
    if (!kinds && this.#queue.length === waiting) return
    const [first, later]: [AppEvent[], AppEvent[]] = [[], []]
    for (const [index, other] of this.#queue.splice(0).entries())
      (index >= waiting || kinds?.has(other?.[0]) ? first : later).push(other)
    this.#queue.push(...later)
    for (const earlier of first) this.process(earlier)
  }

  /** Processes one event completely, with all that it processes at once. Only the loop, effects and tests call it. */
  process(event: AppEvent): void {
    this.#beforeEvent(event)
    this.#noteWaking()
    this.#record(event)
    try {
      const context = this.#context(event)
      const handler = this.registry('events')[event[0]] as Handler<keyof Events> | undefined
      if (this.#wings.keeps(event, !handler && this.#complete)) return
      if (!handler && !this.#complete) {
        const pressed = isPress()
        this.#early.push({ event, isPress: pressed })
        // While the line is cut, each letter would ask for them again.
        if (pressed || this.#nextTry === undefined) void this.complete()
        return
      }
      if (!handler) throw new Error(`nobody handles the event '${event[0]}'`)
      const result = handler(context, (event[1] ?? {}) as Events[keyof Events])
      if (!result) return
      for (const before of result.dispatchBefore ?? []) this.process(before)
      this.#carryOut(result.dispatchBefore?.length ? this.#context(event) : context, result)
    } catch (error) {
      this.#crash(error, event, 'event-crash')
    }
  }

  /** An edit that can't be made costs itself alone: the document changes first, so nothing has happened by then. */
  #carryOut(context: EventContext, asked: EffectsMap): void {
    try {
      this.#perform(intercept(context, asked))
    } catch (error) {
      if (this.db !== context.db || localOps(asked).length === 0) throw error
      this.#perform(withoutEdit(context, asked, error))
    }
  }

  #context(event: AppEvent): EventContext {
    const { db, read, translate, registry } = this
    return { db, event, now: Date.now(), awakeSince: this.#awakeSince, newId, read, translate, registry }
  }

  #noteWaking(): void {
    const now = Date.now()
    // Clocks are put back, too.
    if (now < this.#lastEventAt || now - this.#lastEventAt > longestQuiet) this.#awakeSince = now
    this.#lastEventAt = now
  }

  #perform(effects: EffectsMap): void {
    const { docOps, dbUpdates, dispatch, dispatchBefore: _done, dispatchAfter, openWindow, ...others } = effects
    if (docOps?.length) this.#changeDocument(docOps)
    if (dbUpdates) this.store.apply(dbUpdates)
    for (const [name, value] of Object.entries(others))
      if (value !== undefined) this.#performOne(name as keyof Effects, value)
    for (const item of dispatch ?? []) {
      if ('event' in item) this.dispatchLater(item)
      else this.dispatch(item)
    }
    for (const after of dispatchAfter ?? []) this.process(after)
    if (openWindow) this.#performOne('openWindow', openWindow)
  }

  #performOne<K extends keyof Effects>(name: K, value: Effects[K]): void {
    const perform = this.registry('effects')[name]
    if (!perform) throw new Error(`nobody performs the effect '${name}'`)
    perform(this, value)
  }

  #changeDocument(ops: NonNullable<EffectsMap['docOps']>): void {
    const before = this.db
    this.store.apply(compileOps(before, ops))
    // The document has changed already: whoever can't follow must not keep the others from it.
    this.#tellFeatures('doc-ops', (feature) => feature.onDocOps?.(this, ops, before))
  }

  /**
   * Works out what an event would bring about, and leaves it at that. Browsers take several times longer for what they run
   * for the first time, and then it is the writer who waits.
   */
  rehearse(event: AppEvent): void {
    const handler = this.registry('events')[event[0]] as Handler<keyof Events> | undefined
    const context = this.#context(event)
    const effects = handler?.(context, (event[1] ?? {}) as Events[keyof Events])
    const { docOps = [], dbUpdates = [] } = effects ? intercept(context, effects) : {}
    applyPathOps(this.db, [...compileOps(this.db, docOps), ...dbUpdates])
  }

  /** Kept for reports of what went wrong; parameters that may hold a secret are left out. */
  #record(event: AppEvent): void {
    const sensitive = this.#sensitive(event)
    this.history.push(sensitive ? ([event[0]] as unknown as AppEvent) : event)
    if (this.history.length > historyLength) this.history.shift()
  }

  #sensitive([name, params]: AppEvent): boolean {
    return this.registry('sensitiveEvents')[name] === true || (params as { sensitive?: boolean })?.sensitive === true
  }

  #crash(error: unknown, appEvent: AppEvent, kind: string): void {
    const remote = (appEvent[1] as { remote?: boolean } | undefined)?.remote === true
    const what = remote ? `${kind}--remote` : kind
    const message = messageOf(error) || what
    log.error(`'${appEvent[0]}' failed`, error)
    if (appEvent[0] === 'crash') {
      this.store.apply([set(['fatalError'], { message })])
      return
    }
    // What fails after every event would fail after this one, too, and so on for ever.
    if (this.db.fatalError?.message === message) return
    const shown = this.#sensitive(appEvent) ? [appEvent[0]] : appEvent
    this.dispatch(event('crash', { message, remote, error, details: { kind: what, event: shown } }))
  }
}

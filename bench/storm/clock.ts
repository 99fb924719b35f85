import { createRequire, syncBuiltinESMExports } from 'node:module'
import type { Choose } from '#domain/choices'

/** Something that is to happen. It belongs to the machine on which it was begun. */
class Task {
  isOver = false

  constructor(
    readonly owner: object | undefined,
    readonly run: () => void,
    public due: number,
    public order: number,
    readonly every?: number,
  ) {}

  ref = () => this
  unref = () => this
  hasRef = () => true
}

const start = Date.UTC(2027, 0, 4, 9)

/** Settled when everything that follows from a task has happened. */
const settled = () => new Promise<void>((resolve) => void process.nextTick(resolve))

const timersPromises = createRequire(import.meta.url)('node:timers/promises') as { setImmediate: unknown }

/** Whoever looks again and again whether a disk has done its work lets time go on. */
const shortest = 0.05

/** Tasks while somebody waits; an hour has some thousands. */
const mostAtOnce = 100_000

/** Whose time it is; without one, the machine's own. */
let current: Clock | undefined

/** The page or the server whose turn it is. */
export const whoActs = (): object | undefined => current?.owner

/** Puts something in the place of what the machine has, for as long as a case goes on. Once: changed code is slow code. */
function lend<K extends string>(
  place: Record<K, unknown>,
  name: K,
  own: (clock: Clock) => (...args: never[]) => unknown,
) {
  const real = place[name] as (...args: never[]) => unknown
  const value = function (this: unknown, ...args: never[]) {
    return current ? own(current)(...args) : real.apply(this, args)
  }
  Object.defineProperty(place, name, { value, configurable: true, writable: true })
}

/**
 * Time, chance and the order of events, for as long as a case goes on: everything in this process that reads a clock, sets a
 * timer or makes an id gets it from here. Nothing waits for the clock on the wall, and a seed repeats all of it.
 */
export class Clock {
  now = start
  /** Whose turn it is: what is begun now belongs to it. */
  owner: object | undefined
  readonly #tasks: Task[] = []
  /** They do nothing until they wake, and then all at once that has come due. */
  readonly #asleep = new Map<object, number>()
  readonly #ended = new WeakSet<object>()
  /** Disks do their work between what else happens on their machine, and some take their time. */
  readonly diskTimes = new WeakMap<object, () => number>()
  #order = 0
  #leapt = 0

  constructor(private readonly choose: Choose) {}

  install(): void {
    current = this
  }

  uninstall(): void {
    current = undefined
  }

  readonly later = (run: (...args: unknown[]) => void, delay = 0, ...args: unknown[]): Task =>
    this.after(Math.max(0, delay || 0), () => run(...args))

  readonly again = (run: () => void, every: number): Task => this.#add(run, every, every)

  readonly soon = (run: (...args: unknown[]) => void, ...args: unknown[]): Task =>
    this.after(Math.max(this.diskTimes.get(this.owner ?? this)?.() ?? 0, shortest), () => run(...args))

  readonly passed = (): number => this.now - start

  readonly today = (): number => Math.floor(this.now)

  readonly chance = (): number => this.choose(2 ** 32) / 2 ** 32

  readonly fill = (bytes: Uint8Array): Uint8Array => {
    for (let index = 0; index < bytes.length; index++) bytes[index] = this.choose(256)
    return bytes
  }

  after(delay: number, run: () => void, owner = this.owner): Task {
    return this.#add(run, delay, undefined, owner)
  }

  #add(run: () => void, delay: number, every?: number, owner = this.owner): Task {
    const task = new Task(owner, run, this.now + delay, ++this.#order, every)
    if (owner && this.#ended.has(owner)) task.isOver = true
    else this.#put(task)
    return task
  }

  #put(task: Task): void {
    let place = this.#tasks.length
    while (place > 0 && this.#tasks[place - 1]!.due > task.due) place--
    this.#tasks.splice(place, 0, task)
  }

  /** Somebody does something on a machine; all that follows at once has happened then. */
  async act(owner: object, run: () => void): Promise<void> {
    this.owner = owner
    run()
    await settled()
    this.owner = undefined
  }

  async pass(milliseconds: number): Promise<void> {
    const end = this.now + milliseconds
    let count = 0
    for (let task = this.#next(end); task; task = this.#next(end)) {
      this.now = Math.max(this.now, task.due)
      await this.act(task.owner ?? this, task.run)
      if (++count > mostAtOnce) throw new Error(`something goes on for ever: ${task.run}`)
      if (task.every === undefined || task.isOver) continue
      task.due = this.now + task.every
      task.order = ++this.#order
      this.#put(task)
    }
    this.now = end
  }

  /** Time goes on, and nobody was awake: all that had come due meanwhile is late. */
  leap(milliseconds: number): void {
    this.now += milliseconds
    this.#leapt += milliseconds
  }

  /** Time in which something could happen. */
  get awake(): number {
    return this.now - this.#leapt
  }

  #next(end: number): Task | undefined {
    for (let place = 0; place < this.#tasks.length; place++) {
      const task = this.#tasks[place]!
      if (task.due > end) return undefined
      if (task.owner && this.#asleep.has(task.owner)) continue
      this.#tasks.splice(place--, 1)
      if (!task.isOver) return task
    }
    return undefined
  }

  /** Nothing of what it had begun happens any more, nor what still comes its way. */
  end(owner: object): void {
    this.#ended.add(owner)
    for (const task of this.#tasks) if (task.owner === owner) task.isOver = true
  }

  sleep(owner: object): void {
    if (!this.isAsleep(owner)) this.#asleep.set(owner, this.awake)
  }

  /** Returns for how long it had slept. */
  wake(owner: object): number {
    const since = this.#asleep.get(owner) ?? this.awake
    this.#asleep.delete(owner)
    return this.awake - since
  }

  isAsleep(owner: object): boolean {
    return this.#asleep.has(owner)
  }
}

const end = () => (task: Task | undefined) => {
  if (task instanceof Task) task.isOver = true
}
lend(globalThis, 'setTimeout', ({ later }) => later)
lend(globalThis, 'clearTimeout', end)
lend(globalThis, 'setInterval', ({ again }) => again)
lend(globalThis, 'clearInterval', end)
lend(globalThis, 'setImmediate', ({ soon }) => soon)
lend(globalThis, 'clearImmediate', end)
lend(timersPromises, 'setImmediate', (clock) => () => new Promise<void>((resolve) => void clock.after(0, resolve)))
lend(Date, 'now', ({ today }) => today)
lend(performance, 'now', ({ passed }) => passed)
lend(Math, 'random', ({ chance }) => chance)
lend(crypto, 'getRandomValues', ({ fill }) => fill)
syncBuiltinESMExports()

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

/** The machine's own, on which everything that follows from a task has happened before the next one. */
const { setImmediate: afterAll } = globalThis
const settled = () => new Promise<void>((resolve) => void afterAll(resolve))

const timersPromises = createRequire(import.meta.url)('node:timers/promises') as { setImmediate: unknown }

/** Whoever looks again and again whether a disk has done its work lets time go on. */
const shortest = 0.05

/** Tasks while somebody waits; an hour has some thousands. */
const mostAtOnce = 100_000

type Patch = [place: object, name: string, value: unknown]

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
  readonly #asleep = new Set<object>()
  /** Disks do their work between what else happens on their machine, and some take their time. */
  readonly diskTimes = new WeakMap<object, () => number>()
  readonly #patched: Patch[] = []
  #order = 0

  constructor(private readonly choose: Choose) {}

  install(): void {
    const later = (run: (...args: unknown[]) => void, delay = 0, ...args: unknown[]) =>
      this.after(Math.max(0, delay || 0), () => run(...args))
    const again = (run: () => void, every: number) => this.#add(run, every, every)
    const end = (task: Task | undefined) => {
      if (task instanceof Task) task.isOver = true
    }
    const soon = (run: (...args: unknown[]) => void, ...args: unknown[]) =>
      this.after(Math.max(this.diskTimes.get(this.owner ?? this)?.() ?? 0, shortest), () => run(...args))
    const patches: Patch[] = [
      [globalThis, 'setTimeout', later],
      [globalThis, 'clearTimeout', end],
      [globalThis, 'setInterval', again],
      [globalThis, 'clearInterval', end],
      [globalThis, 'setImmediate', soon],
      [globalThis, 'clearImmediate', end],
      [timersPromises, 'setImmediate', () => new Promise<void>((resolve) => this.after(0, resolve))],
      [Date, 'now', () => Math.floor(this.now)],
      [performance, 'now', () => this.now - start],
      [Math, 'random', () => this.choose(2 ** 32) / 2 ** 32],
      [crypto, 'getRandomValues', (bytes: Uint8Array) => bytes.map((_, index) => (bytes[index] = this.choose(256)))],
    ]
    for (const [place, name, value] of patches) {
      this.#patched.push([place, name, Reflect.get(place, name)])
      Object.defineProperty(place, name, { value, configurable: true, writable: true })
    }
    syncBuiltinESMExports()
  }

  uninstall(): void {
    for (const [place, name, value] of this.#patched)
      Object.defineProperty(place, name, { value, configurable: true, writable: true })
    syncBuiltinESMExports()
  }

  after(delay: number, run: () => void, owner = this.owner): Task {
    return this.#add(run, delay, undefined, owner)
  }

  #add(run: () => void, delay: number, every?: number, owner = this.owner): Task {
    const task = new Task(owner, run, this.now + delay, ++this.#order, every)
    this.#put(task)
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

  /** Nothing of what it had begun happens any more. */
  end(owner: object): void {
    for (const task of this.#tasks) if (task.owner === owner) task.isOver = true
  }

  sleep(owner: object): void {
    this.#asleep.add(owner)
  }

  wake(owner: object): void {
    this.#asleep.delete(owner)
  }

  isAsleep(owner: object): boolean {
    return this.#asleep.has(owner)
  }
}

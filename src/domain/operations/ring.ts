import type { Id } from '#domain/ids'

/**
 * An order by who stands behind whom, so that a move costs the same however long the order is. Nobody stands before the
 * first and behind the last.
 */
export class Ring {
  readonly #before = new Map<Id | undefined, Id | undefined>()
  readonly #behind = new Map<Id | undefined, Id | undefined>()

  constructor(order: Iterable<Id>) {
    this.#link(undefined, undefined)
    this.put(undefined, new Set(order))
  }

  #link(first: Id | undefined, second: Id | undefined): void {
    this.#behind.set(first, second)
    this.#before.set(second, first)
  }

  /** How many there are. */
  get size(): number {
    return this.#behind.size - 1
  }

  has = (id: Id | undefined): boolean => this.#behind.has(id)
  before = (id: Id | undefined): Id | undefined => this.#before.get(id)
  behind = (id: Id | undefined): Id | undefined => this.#behind.get(id)

  take(ids: Iterable<Id>): void {
    for (const id of ids) {
      if (!this.has(id)) continue
      this.#link(this.before(id), this.behind(id))
      this.#before.delete(id)
      this.#behind.delete(id)
    }
  }

  /** Behind `target`, or in front of all when there is none. Neither may it be missing nor they be there. */
  put(target: Id | undefined, ids: Iterable<Id>): void {
    const next = this.behind(target)
    let last = target
    for (const id of ids) {
      this.#link(last, id)
      last = id
    }
    this.#link(last, next)
  }

  list(): Id[] {
    const ids: Id[] = []
    for (let id = this.behind(undefined); id !== undefined; id = this.behind(id)) ids.push(id)
    return ids
  }
}

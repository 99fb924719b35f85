import type { Id } from '#domain/ids'

/**
 * Values by id, never changed in place. A new table costs what is new in it and one quick copy of a list; a plain
 * object with thousands of ids would take milliseconds to copy for every key typed.
 */
export class IdTable<T> implements Iterable<[Id, T]> {
  /** Where each id has its value. Shared by all tables that grew out of one, and only ever added to. */
  private readonly slots: Map<Id, number>
  private readonly values: readonly (T | undefined)[]

  private constructor(slots: Map<Id, number>, values: readonly (T | undefined)[]) {
    this.slots = slots
    this.values = values
  }

  static of<T>(entries: Iterable<readonly [Id, T]> = []): IdTable<T> {
    return new IdTable<T>(new Map(), []).with(entries)
  }

  get(id: Id): T | undefined {
    const slot = this.slots.get(id)
    return slot === undefined ? undefined : this.values[slot]
  }

  /** The table with these values laid over it; `undefined` takes an id out. */
  with(entries: Iterable<readonly [Id, T | undefined]>): IdTable<T> {
    const values = this.values.slice()
    for (const [id, value] of entries) {
      let slot = this.slots.get(id)
      if (slot === undefined) {
        slot = this.slots.size
        this.slots.set(id, slot)
      }
      while (values.length < slot) values.push(undefined)
      values[slot] = value
    }
    return new IdTable(this.slots, values)
  }

  *[Symbol.iterator](): Iterator<[Id, T]> {
    for (const [id, slot] of this.slots) {
      const value = this.values[slot]
      if (value !== undefined) yield [id, value]
    }
  }
}

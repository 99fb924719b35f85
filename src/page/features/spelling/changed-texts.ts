import type { Id } from '#domain/ids'
import { event, type System } from '#page/core'

/** While somebody writes, changed paragraphs are checked this often. */
const pause = 600

/** Paragraphs whose text has changed since it was last sent to be checked. */
export class ChangedTexts {
  #ids = new Set<Id>()
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly system: System) {}

  has = (id: Id): boolean => this.#ids.has(id)

  add(ids: Iterable<Id>): void {
    for (const id of ids) this.#ids.add(id)
    if (this.#ids.size) this.#timer ??= setTimeout(() => this.send(), pause)
  }

  send(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    const ids = [...this.#ids]
    this.#ids.clear()
    if (ids.length) this.system.dispatch(event('check-spelling', { ids }))
  }
}

import { signal } from '@preact/signals-core'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'

/** Rows that follow each other. Each one's height is known before it is drawn, so where they stand is arithmetic. */
export interface Rows {
  ids: readonly Id[]
  /** Where each begins, and where the last one ends. */
  tops: readonly number[]
}

export function rowsOf(ids: readonly Id[], heightOf: (id: Id) => number): Rows {
  const tops = [0]
  for (const id of ids) tops.push(tops.at(-1)! + heightOf(id))
  return { ids, tops }
}

/** Those that are drawn: what is in sight, and a little more. */
interface DrawnRows extends Rows {
  from: number
  to: number
}

/** Drawn above and below what is in sight: the arrow keys and a drag find their next row there. */
const margin = 240

/** The row at this place, or the nearest. */
function rowAt(tops: readonly number[], place: number): number {
  const next = tops.findIndex((top) => top > place)
  return next < 0 ? tops.length - 1 : Math.max(next - 1, 0)
}

/**
 * A list of rows that others move, too: it takes nothing away from under somebody's pointer, and while they press or drag
 * a row, nothing moves at all.
 */
export class SteadyRows {
  readonly drawn = signal<DrawnRows>({ ids: [], tops: [0], from: 0, to: 0 })
  /** What scrolls. */
  box: Pick<Element, 'scrollTop' | 'clientHeight'> = { scrollTop: 0, clientHeight: 0 }
  /** Where the pointer is, below the upper edge of the box, while it is over it. */
  pointer: number | undefined

  /** How far the box will be scrolled, as soon as it is drawn as long as that takes. */
  #goal: number | undefined
  #chosenBy: string | undefined
  /** Present while a row is held: what comes meanwhile waits here. */
  #held: { next?: [Rows, chosenBy: string] } | undefined
  /** Since the rows were drawn: what was laid somewhere else, by anybody, and what this writer laid or made. */
  readonly #moved = new Set<Id>()
  readonly #own = new Set<Id>()

  /** Of two rows that changed places, their order doesn't say which went. */
  hear(ops: readonly ParagraphOp[]): void {
    for (const [kind, params] of ops) {
      const moved = kind === 'paragraphs/move' ? params.ids : []
      const made = kind === 'insert-paragraphs-after' ? params.paragraphs.map(({ id }) => id) : []
      for (const id of moved) this.#moved.add(id)
      if (!params.remote) for (const id of [...moved, ...made]) this.#own.add(id)
    }
  }

  /** `chosenBy`: by which filters and in which order. Whoever changes that sees the list from its beginning. */
  take(next: Rows, chosenBy: string): void {
    if (this.#held) {
      this.#held.next = [next, chosenBy]
      return
    }
    this.#draw(next, chosenBy === this.#chosenBy ? this.#topWith(next) : 0)
    this.#chosenBy = chosenBy
    this.#moved.clear()
    this.#own.clear()
  }

  hold(): void {
    this.#held ??= {}
  }

  letGo(): void {
    const next = this.#held?.next
    this.#held = undefined
    if (next) this.take(...next)
  }

  /** Brings a row that is out of sight to the middle. */
  show(id: Id): void {
    const { drawn, box } = this
    const { ids, tops } = drawn.value
    const [start, end] = [tops[ids.indexOf(id)], tops[ids.indexOf(id) + 1]]
    if (start === undefined || end === undefined || (end > this.#top && start < this.#top + box.clientHeight)) return
    this.#draw(drawn.value, (start + end - box.clientHeight) / 2)
  }

  /** The rows are on the page. */
  goToPlace(): void {
    if (this.#goal === undefined) return
    // Also by the same value somebody's scrolling would end.
    if (this.box.scrollTop !== this.#goal) this.box.scrollTop = this.#goal
    this.#goal = undefined
    this.follow()
  }

  /** The box was scrolled, or has another height. */
  readonly follow = (): void => {
    const { from, to } = this.drawn.value
    const next = this.#inSight(this.drawn.value)
    if (next.from !== from || next.to !== to) this.drawn.value = next
  }

  get #top(): number {
    return this.#goal ?? this.box.scrollTop
  }

  #draw(rows: Rows, top: number): void {
    this.#goal = Math.max(0, top)
    this.drawn.value = this.#inSight(rows)
  }

  #inSight({ ids, tops }: Rows): DrawnRows {
    const from = rowAt(tops, this.#top - margin)
    const to = rowAt(tops, this.#top + this.box.clientHeight + margin) + 1
    return { ids, tops, from, to: Math.min(to, ids.length) }
  }

  /** How far the box is scrolled with these rows. */
  #topWith(next: Rows): number {
    const own = next.ids.flatMap((id, index) => (this.#own.has(id) ? [index] : []))
    const top = this.#steadyTop(next, own.length > 0 ? undefined : this.pointer)
    const ways = own.flatMap((from, place) => {
      if (own[place - 1] === from - 1) return []
      let to = from + 1
      while (own.includes(to)) to++
      return this.#wayTo(next, top, from, to) ?? []
    })
    return top + (ways.toSorted((a, b) => Math.abs(a) - Math.abs(b))[0] ?? 0)
  }

  /** What somebody dropped at an edge doesn't lie behind it. Nothing where no row beside it is in sight. */
  #wayTo({ tops }: Rows, top: number, from: number, to: number): number | undefined {
    const { clientHeight } = this.box
    const [start, end] = [tops[from]! - top, tops[to]! - top]
    if (start < 0) return (tops[to + 1] ?? tops[to]!) > top ? start : undefined
    if (end <= clientHeight) return 0
    return (tops[from - 1] ?? 0) - top < clientHeight ? Math.min(start, end - clientHeight) : undefined
  }

  /** The row at the pointer, or the first one in sight, stays where it is; where it is gone, the next one comes there. */
  #steadyTop(next: Rows, pointer: number | undefined): number {
    // At the very top somebody sees what comes there.
    if (this.#top === 0 && pointer === undefined) return 0
    const { ids, tops } = this.drawn.value
    const at = rowAt(tops, this.#top + Math.max(pointer ?? 0, 0))
    const places = new Map(next.ids.map((id, index) => [id, index]))
    const stays = (id: Id) => places.has(id) && !this.#moved.has(id)
    const id = ids.slice(at).find(stays) ?? ids.slice(0, at).findLast(stays)
    return id === undefined ? this.#top : this.#top + next.tops[places.get(id)!]! - tops[at]!
  }
}

import { seededChoices } from '#domain/choices'
import { Filling, type Film, type Sums } from './filling'

/** What a shooting day, a change of place and a night without sleep cost, in paid days of the cast. */
const price = { day: 10, change: 3.5, sleepless: 400, lost: 1000 }

const costOf = ({ days, changes, paidDays, sleepless, lost }: Sums): number =>
  days * price.day + changes * price.change + paidDays + sleepless * price.sleepless + lost * price.lost

/** The search begins by taking this much loss in exchange for something else, and ends with hardly any. */
const heat = { first: 1.5, last: 0.2 }

/** Strips and people that are looked at in one search: half a second's worth, however long the film. */
const effort = 300_000_000

/** Takes what lies between two places elsewhere: so many of the others stand before it then. */
function take(order: Int32Array, start: number, end: number, to: number): void {
  // Mostly it is one, for which a copy would take longer than the rest.
  if (end === start + 1) {
    const only = order[start]!
    if (to < start) order.copyWithin(to + 1, to, start)
    else order.copyWithin(start, end, to + 1)
    order[to] = only
    return
  }
  const part = order.slice(start, end)
  if (to < start) order.copyWithin(to + part.length, to, start)
  else order.copyWithin(start, end, to + part.length)
  order.set(part, to)
}

/** What lies from `start` up to `end` goes where so many of the others stand before it. */
interface Move {
  start: number
  end: number
  to: number
}

/** The changes that are tried, each as often as it was found to help. */
class Moves {
  private readonly choose = seededChoices(1)

  constructor(
    private readonly film: Film,
    private readonly filling: Filling,
    private readonly order: Int32Array,
  ) {}

  /** Above 0, at most 1. */
  chance = (): number => (this.choose(1e6) + 1) / 1e6

  next(): Move {
    const { length } = this.order
    const kind = this.choose(20)
    if (kind < 2) return this.toAnywhere(this.around(this.choose(length), this.isLike))
    if (kind < 5) return this.toItsLike(this.choose(length))
    if (kind < 15) return this.wholeDays()
    const start = this.choose(length)
    const near = start + this.choose(17) - 8
    const to = kind < 19 ? Math.min(length - 1, Math.max(0, near)) : this.choose(length)
    return { start, end: start + 1, to }
  }

  private firstPiece = (place: number) => this.film.groups[this.order[place]!]![0]!

  private isLike = (place: number, other: number): boolean => {
    const a = this.firstPiece(place)
    const b = this.firstPiece(other)
    return a.firstPlace === b.firstPlace && a.light === b.light
  }

  /** As they were laid last. */
  private isSameDay = (place: number, other: number): boolean =>
    this.filling.dayOf(this.order[place]!) === this.filling.dayOf(this.order[other]!)

  /** A place with those beside it that are the same as it. */
  private around(place: number, isSame: (place: number, other: number) => boolean) {
    let [start, end] = [place, place + 1]
    while (start > 0 && isSame(start - 1, place)) start--
    while (end < this.order.length && isSame(end, place)) end++
    return { start, end }
  }

  private toAnywhere = ({ start, end }: Omit<Move, 'to'>): Move => ({
    start,
    end,
    to: this.choose(this.order.length - (end - start) + 1),
  })

  /** To one with the same place and light, from anywhere on; it stays where it is the only one. */
  private toItsLike(start: number): Move {
    const { length } = this.order
    let to = this.choose(length)
    while (to !== start && !this.isLike(start, to)) to = (to + 1) % length
    return { start, end: start + 1, to }
  }

  private wholeDays(): Move {
    const { length } = this.order
    const { start, end: first } = this.around(this.choose(length), this.isSameDay)
    const { end } = this.around(Math.min(length, first + this.choose(12)) - 1, this.isSameDay)
    const next = this.around(this.choose(length), this.isSameDay).start
    return { start, end, to: next <= start ? next : Math.max(start, next - (end - start)) }
  }
}

/**
 * The order in which a film costs least, as far as it is found from this one: by simulated annealing, which tries one
 * change after the other and also keeps some that make things worse, fewer and fewer. It finds the same each time.
 */
function searchFrom(film: Film, start: Iterable<number>, part = 1): Int32Array {
  const order = Int32Array.from(start)
  const count = order.length
  if (count < 2) return order
  const filling = new Filling(film)
  filling.run(order)
  const moves = new Moves(film, filling, order)
  let cost = costOf(filling.sums)
  let lowest = cost
  let best = order.slice()
  const pieces = film.groups.flat()
  const people = pieces.reduce((sum, { cast }) => sum + cast.length, film.engaged.length)
  // Where people have dates, more of the film has to be laid again for each change.
  const share = pieces.some(({ days }) => days) ? 0.6 : 1
  const tries = part * Math.min((effort * share) / (5 * count + people), 2000 * count)
  for (let tried = 0; tried < tries; tried++) {
    const { start, end, to } = moves.next()
    if (to === start) continue
    take(order, start, end, to)
    const warmth = heat.first * (heat.last / heat.first) ** (tried / tries)
    const next = costOf(filling.sumsOfChange(order, Math.min(start, to), Math.max(end, to + end - start)))
    if (next <= cost - warmth * Math.log(moves.chance())) {
      cost = next
      filling.run(order)
      if (cost < lowest) {
        lowest = cost
        best = order.slice()
      }
    } else take(order, to, to + end - start, start)
  }
  return best
}

const sumsOf = (film: Film, order: Int32Array): Sums => {
  const filling = new Filling(film)
  filling.run(order)
  return filling.sums
}

/** It seldom finds the way from days and nights in turn to all nights at the end, so it begins there once more. */
export function cheapestOrder(film: Film, start: readonly number[]): Int32Array {
  const found = searchFrom(film, start)
  const sums = sumsOf(film, found)
  if (sums.sleepless === 0 || sums.lost > 0) return found
  const isNight = (group: number) => film.groups[group]![0]!.light === 2
  const nightsLast = [...found].sort((a, b) => Number(isNight(a)) - Number(isNight(b)))
  const other = searchFrom(film, nightsLast, 0.5)
  return costOf(sumsOf(film, other)) < costOf(sums) ? other : found
}

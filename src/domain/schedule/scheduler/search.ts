import { seededChoices } from '#domain/operations/simulation/choices'
import { Filling, type Film } from './filling'

/** What a shooting day and a change of place cost, in paid days of the cast. */
const price = { day: 10, change: 4, lost: 1000 }

/** The search begins by taking this much loss in exchange for something else, and ends with hardly any. */
const heat = { first: 2, last: 0.3 }

/** Strips and people that are looked at in one search: a third of a second's worth, however long the film. */
const effort = 30_000_000

/** Takes what lies between two places elsewhere: so many of the others stand before it then. */
function take(order: Int32Array, start: number, end: number, to: number): void {
  const part = order.slice(start, end)
  if (to < start) order.copyWithin(to + part.length, to, start)
  else order.copyWithin(start, end, to + part.length)
  order.set(part, to)
}

/**
 * The order in which a film costs least, as far as it is found from this one: by simulated annealing, which tries one
 * change after the other and also keeps some that make things worse, fewer and fewer. It finds the same each time.
 */
export function cheapestOrder(film: Film, start: readonly number[]): Int32Array {
  const order = Int32Array.from(start)
  const count = order.length
  if (count < 2) return order
  const choose = seededChoices(1)
  const filling = new Filling(film)
  const costOf = () => {
    filling.run(order)
    const { days, changes, paidDays } = filling.sums
    return filling.lost.length * price.lost + days * price.day + changes * price.change + paidDays
  }
  const isLike = (place: number, other: number) => {
    const [a, b] = [film.groups[order[place]!]![0]!, film.groups[order[other]!]![0]!]
    return a.firstPlace === b.firstPlace && a.light === b.light
  }
  /** The next one with the same place and light, from anywhere on; itself where it is the only one. */
  const oneLike = (place: number) => {
    let other = choose(count)
    while (other !== place && !isLike(place, other)) other = (other + 1) % count
    return other
  }

  let cost = costOf()
  let lowest = cost
  let best = order.slice()
  const people = film.groups.flat().reduce((sum, { cast }) => sum + cast.length, film.engaged.length)
  const tries = Math.min(effort / (5 * count + people), 1000 * count)
  for (let tried = 0; tried < tries; tried++) {
    let from = choose(count)
    let end = from + 1
    // Half of all changes take one group elsewhere, every other one of these to its like; half a run of one place and light.
    if (tried % 2 === 0) {
      while (from > 0 && isLike(from - 1, end - 1)) from--
      while (end < count && isLike(end, from)) end++
    }
    const to = tried % 4 === 1 ? oneLike(from) : choose(count - (end - from) + 1)
    if (to === from) continue
    take(order, from, end, to)
    const next = costOf()
    const warmth = heat.first * (heat.last / heat.first) ** (tried / tries)
    if (next <= cost || choose(1e6) < 1e6 * Math.exp((cost - next) / warmth)) {
      cost = next
      if (cost < lowest) {
        lowest = cost
        best = order.slice()
      }
    } else take(order, to, to + end - from, from)
  }
  return best
}

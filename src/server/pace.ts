import { setImmediate as othersFirst } from 'node:timers/promises'
import { Turns } from './turns'

/** Milliseconds that long work takes before others get their turn. */
const longestTurn = 10

/** Keeps long work on the main thread in pieces: it asks again and again whether its turn is over. */
export class Pace {
  private end = performance.now() + longestTurn

  get isOver(): boolean {
    return performance.now() > this.end
  }

  async rest(): Promise<void> {
    await othersFirst()
    this.end = performance.now() + longestTurn
  }
}

/** Two of these at once would take two turns of it in one round. */
const oneAtATime = new Turns(1)

export const inPieces = <T>(work: (pace: Pace) => Promise<T>): Promise<T> => oneAtATime.take(() => work(new Pace()))

/** To read so many records takes no time, unless they are long. */
const few = 50

/** What `work` makes of each of them; others get their turns where they are many. */
export async function eachInTurn<T, R>(items: readonly T[], work: (item: T) => R): Promise<R[]> {
  const made: R[] = []
  const first = new Pace()
  for (const item of items.slice(0, few)) {
    if (first.isOver) break
    made.push(work(item))
  }
  if (made.length === items.length) return made
  return inPieces(async (pace) => {
    for (const item of items.slice(made.length)) {
      made.push(work(item))
      if (pace.isOver) await pace.rest()
    }
    return made
  })
}

import { placePast } from '#domain/sorted'
import { invertOps } from '../invert'
import type { ParagraphOp } from '../types'
import { type BeatStart, beatStartsOf, endStart } from './beats'
import { removes } from './carried'
import { asksFor, foundUnder } from './interplay'
import { transformLists } from './lists'
import { transformPair } from './rules'

/**
 * The answer that always fits: the second stands and takes the first back before it. What comes back by that has handed
 * its beat on.
 */
function firstGivesWay(first: readonly ParagraphOp[], second: readonly ParagraphOp[]) {
  const back = invertOps(first)
  const stays = ({ id }: BeatStart) =>
    !second.some((op) => removes(op, id) || beatStartsOf(op).some((other) => other.id === id))
  const left = back.flatMap(beatStartsOf).filter(stays).map(endStart)
  return [left, [...back, ...left, ...second]] as const
}

/** The first list while the second passes through it, with an index of which of its operations touch what. */
class Passage {
  readonly slots: (readonly ParagraphOp[])[]
  private readonly index = new Map<string, number[]>()

  constructor(ops: readonly ParagraphOp[]) {
    this.slots = ops.map((op) => [op])
    ops.forEach((op, slot) => {
      this.note(op, slot)
    })
  }

  private note(op: ParagraphOp, slot: number): void {
    for (const name of foundUnder(op)) {
      const slots = this.index.get(name)
      if (!slots) this.index.set(name, [slot])
      else {
        const place = placeIn(slots, slot)
        if (slots[place] !== slot) slots.splice(place, 0, slot)
      }
    }
  }

  /** The next operation, from a slot on, that one of these may have to be rewritten with. */
  private next(ops: readonly ParagraphOp[], from: number): number {
    let nearest = this.slots.length
    for (const op of ops)
      for (const name of asksFor(op)) {
        const slots = this.index.get(name)
        const slot = slots?.[placeIn(slots, from)]
        if (slot !== undefined && slot < nearest) nearest = slot
      }
    return nearest
  }

  /** Rewrites an operation of the second list to follow the first one, and the first one to follow it. */
  pass(op: ParagraphOp): readonly ParagraphOp[] {
    let moving: readonly ParagraphOp[] = [op]
    for (let slot = this.next(moving, 0); slot < this.slots.length; slot = this.next(moving, slot + 1)) {
      const [before, after] = transformLists(this.slots[slot]!, moving, transformPair, firstGivesWay)
      this.slots[slot] = before
      for (const rewritten of before) this.note(rewritten, slot)
      moving = after
    }
    return moving
  }
}

/** Where a number stands, or would stand, in a sorted list. */
const placeIn = (sorted: readonly number[], wanted: number): number => placePast(sorted, (number) => number >= wanted)

/** Two lists of operations made on the same document, each rewritten to follow the whole other one. */
export function transformOps(
  first: readonly ParagraphOp[],
  second: readonly ParagraphOp[],
): [first: readonly ParagraphOp[], second: readonly ParagraphOp[]] {
  if (first.length === 0 || second.length === 0) return [first, second]
  const passage = new Passage(first)
  const rewritten = second.flatMap((op) => passage.pass(op))
  return [passage.slots.flat(), rewritten]
}

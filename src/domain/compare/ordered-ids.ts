import { type Document, mainOrder, type OrderPath, orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import { longestGrowth } from '#domain/operations/longest-growth'

/** How one list of paragraphs became another. */
export interface OrderedIdsDiff {
  added: ReadonlySet<Id>
  removed: ReadonlySet<Id>
  /** In both lists, at another place among those that stayed. */
  moved: ReadonlySet<Id>
  /** Added ones that are new to the document, and removed ones that left it. */
  inserted: ReadonlySet<Id>
  deleted: ReadonlySet<Id>
  /** Those that came from another list, or went to one. */
  movedIn: ReadonlySet<Id>
  movedOut: ReadonlySet<Id>
}

/**
 * Of the paragraphs in both lists, those that had to move for the rest to stay in its order. Where that could be one or
 * the other, it is the one that is known to have been moved.
 */
export function movedWithin(older: readonly Id[], newer: readonly Id[], known?: ReadonlySet<Id>): Set<Id> {
  const before = new Map(older.map((id, place) => [id, place]))
  const both = newer.filter((id) => before.has(id))
  const placeOf = (id: Id) => before.get(id)!
  const isKnown = (id: Id) => !!known?.has(id)
  const candidates = both.filter((id) => !isKnown(id))
  const row = longestGrowth(candidates.map(placeOf))
  const stays = new Set(candidates.filter((_id, index) => row.has(index)))
  if (stays.size === both.length) return new Set()
  // One that was moved and moved back stands between its old neighbours again.
  const next: number[] = []
  let behind = Number.POSITIVE_INFINITY
  for (let index = both.length - 1; index >= 0; index--) {
    next[index] = behind
    if (stays.has(both[index]!)) behind = placeOf(both[index]!)
  }
  let last = -1
  both.forEach((id, index) => {
    if (isKnown(id) && placeOf(id) > last && placeOf(id) < next[index]!) stays.add(id)
    if (stays.has(id)) last = placeOf(id)
  })
  return new Set(both.filter((id) => !stays.has(id)))
}

/** `moved`: what is known to have been moved by somebody. */
export function diffOrderedIds(
  older: Document,
  newer: Document,
  orderPath: OrderPath = mainOrder,
  moved?: ReadonlySet<Id>,
): OrderedIdsDiff {
  const [before, now] = [orderIds({ document: older }, orderPath), orderIds({ document: newer }, orderPath)]
  const [wasHere, isHere] = [new Set(before), new Set(now)]
  const added = now.filter((id) => !wasHere.has(id))
  const removed = before.filter((id) => !isHere.has(id))
  const isOld = (id: Id) => id in older.paragraphs
  const isLeft = (id: Id) => id in newer.paragraphs
  return {
    added: new Set(added),
    removed: new Set(removed),
    moved: movedWithin(before, now, moved),
    inserted: new Set(added.filter((id) => !isOld(id))),
    deleted: new Set(removed.filter((id) => !isLeft(id))),
    movedIn: new Set(added.filter(isOld)),
    movedOut: new Set(removed.filter(isLeft)),
  }
}

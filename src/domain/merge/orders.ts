import { type Document, documentOrders, orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import { keyList, keyText } from '#domain/paths'

/** All lists of a document by their keys. */
export type Orders = ReadonlyMap<string, readonly Id[]>

export const ordersOf = (document: Document): Orders =>
  new Map(documentOrders(document).map((path) => [keyText(path), orderIds({ document }, path)]))

/** The paragraph that a list stands in; nothing for the document's own lists. */
export const ownerOf = (key: string): Id | undefined => {
  const [, branch, id] = keyList(key)
  return branch === 'paragraphs' ? id : undefined
}

/** The lists that each paragraph stands in. */
export function placesIn(orders: Orders): Map<Id, string[]> {
  const places = new Map<Id, string[]>()
  for (const [key, ids] of orders) for (const id of ids) if (!places.get(id)?.push(key)) places.set(id, [key])
  return places
}

/**
 * Runs of paragraphs under the one that they follow in the list that they come from, among those that are present. What
 * begins that list stands under `undefined`.
 */
export function runsBehind(
  present: Iterable<Id>,
  wanted: ReadonlySet<Id>,
  source: readonly Id[],
): Map<Id | undefined, Id[]> {
  const runs = new Map<Id | undefined, Id[]>()
  const isPresent = new Set(present)
  let before: Id | undefined
  for (const id of source)
    if (wanted.has(id)) {
      if (!runs.get(before)?.push(id)) runs.set(before, [id])
    } else if (isPresent.has(id)) before = id
  return runs
}

/** A list with more paragraphs in it: whatever stood together where they come from stands together here. */
export function placedLike(list: readonly Id[], added: ReadonlySet<Id>, source: readonly Id[]): Id[] {
  const runs = runsBehind(list, added, source)
  return [...(runs.get(undefined) ?? []), ...list.flatMap((id) => [id, ...(runs.get(id) ?? [])])]
}

/** The paragraphs to which some list leads, from the document's own ones inwards. */
export function reachableIn(orders: Orders): Set<Id> {
  const inside = new Map<Id, Id[]>()
  const open: Id[] = []
  for (const [key, ids] of orders) {
    const owner = ownerOf(key)
    if (owner === undefined) open.push(...ids)
    else inside.set(owner, [...(inside.get(owner) ?? []), ...ids])
  }
  const reached = new Set<Id>()
  for (let id = open.pop(); id !== undefined; id = open.pop()) {
    if (reached.has(id)) continue
    reached.add(id)
    open.push(...(inside.get(id) ?? []))
  }
  return reached
}

import {
  type DocumentState,
  endsPart,
  mainOrder,
  type OrderPath,
  orderIds,
  paragraphById,
  paragraphsOfOrder,
} from '#domain/document'
import type { Id } from '#domain/ids'

/** Every beat there is, in the order of the story as far as it has one. */
export const beatOrder: OrderPath = ['document', 'outline', 'beats']

/** Each beat of the script with the paragraph that it begins at. Where two name the same beat, the first one counts. */
export function beatStarts(state: DocumentState): ReadonlyMap<Id, Id> {
  const starts = new Map<Id, Id>()
  for (const { id, beatId } of paragraphsOfOrder(state, mainOrder))
    if (beatId && !starts.has(beatId) && paragraphById(state, beatId)) starts.set(beatId, id)
  return starts
}

/**
 * What a beat holds of the script: from the paragraph that it begins at up to the next beat. In a book it ends with its
 * chapter, since others may follow that have no beat.
 */
export function beatSection(state: DocumentState, beatId: Id): { ids: readonly Id[]; firstId: Id | undefined } {
  const starts = beatStarts(state)
  const firstId = starts.get(beatId)
  const first = paragraphById(state, firstId)
  if (!firstId || !first) return { ids: [], firstId }
  const order = orderIds(state)
  const others = new Set(starts.values())
  const from = order.indexOf(firstId)
  const next = order.findIndex(
    (id, index) => index > from && (others.has(id) || endsPart(first.kind, paragraphById(state, id)?.kind ?? '')),
  )
  return { ids: order.slice(from, next < 0 ? order.length : next), firstId }
}

import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations/types'
import { documentOrders } from './order-fields'
import { orderIds, paragraphById, previousId } from './queries'
import { type DocumentState, mainOrder } from './types'

/** A paragraph that was proposed, or was proposed to go. */
export interface SuggestionMarker {
  kind: 'add' | 'remove'
  acceptedAt?: Time
}

declare module './types' {
  interface Paragraph {
    suggestion?: SuggestionMarker
  }
}

/** What the writer's answer to one suggestion does to the document; nothing when there is none any more. Waits for the assistant. */
export function resolveSuggestionOps(
  state: DocumentState,
  id: Id,
  answer: { accepted: false } | { accepted: true; now: Time },
): ParagraphOp[] {
  const paragraph = paragraphById(state, id)
  const marker = paragraph?.suggestion
  if (!paragraph || !marker) return []
  if (answer.accepted === (marker.kind === 'remove')) {
    const orderPath = documentOrders(state.document!).find((path) => orderIds(state, path).includes(id)) ?? mainOrder
    return [
      ['remove-paragraphs-after', { orderPath, after: previousId(state, orderPath, id), paragraphs: [paragraph] }],
    ]
  }
  const suggestion = answer.accepted ? { ...marker, acceptedAt: answer.now } : undefined
  return [['set-fields', { id, old: { suggestion: marker }, new: { suggestion } }]]
}

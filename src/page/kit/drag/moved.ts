import type { Id } from '#domain/ids'
import type { DropPlace } from './area'

/** A list after some of it went to another place in it; they stay in the order that they have there. */
export function movedTo(order: readonly Id[], ids: readonly Id[], { side, rowId }: DropPlace): readonly Id[] {
  const moved = new Set(ids)
  const row = order.indexOf(rowId ?? '')
  const at = row < 0 ? order.length : row + (side === 'before' ? 0 : 1)
  const stays = (id: Id) => !moved.has(id)
  return [
    ...order.slice(0, at).filter(stays),
    ...order.filter((id) => moved.has(id)),
    ...ids.filter((id) => !order.includes(id)),
    ...order.slice(at).filter(stays),
  ]
}

import type { Id } from '#domain/ids'
import { isDelete, isInsert, type ParagraphOp, type TextOp } from '#domain/operations'

/** A stretch of one text. */
export interface Spot {
  id: Id
  field: string
  offset: number
  length: number
}

/** Where it begins after the edits, or nothing when they reached into it. */
function followed(spot: Spot, textOps: readonly TextOp[]): number | undefined {
  let { offset } = spot
  for (const op of textOps) {
    const end = offset + spot.length
    if (isInsert(op)) {
      if (op.pos > offset && op.pos < end) return undefined
      if (op.pos <= offset) offset += op.insert.length
    } else if (isDelete(op)) {
      const deletedTo = op.pos + op.delete.length
      if (op.pos < end && deletedTo > offset) return undefined
      if (deletedTo <= offset) offset -= op.delete.length
    }
  }
  return offset
}

/** Moves spots along with their texts, whoever edits these; a spot whose own letters were touched is gone. */
export function followEdits<S extends Spot>(spots: readonly S[], ops: readonly ParagraphOp[]): readonly S[] {
  const edits = new Map<Id, Map<string, TextOp[]>>()
  for (const [kind, params] of ops) {
    if (kind !== 'change-content') continue
    const { id, field = 'content', textOps } = params
    const fields = edits.get(id) ?? new Map<string, TextOp[]>()
    edits.set(id, fields.set(field, [...(fields.get(field) ?? []), ...textOps]))
  }
  let changed = false
  const next = spots.flatMap((spot): S[] => {
    const textOps = edits.get(spot.id)?.get(spot.field)
    const offset = textOps ? followed(spot, textOps) : spot.offset
    if (offset === spot.offset) return [spot]
    changed = true
    return offset === undefined ? [] : [{ ...spot, offset }]
  })
  return changed ? next : spots
}

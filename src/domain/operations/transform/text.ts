import { attributeChanges } from '../text-diff'
import { isDelete, isInsert } from '../text-ops'
import type { DeleteTextOp, RetainTextOp, TextOp } from '../types'
import { transformLists } from './lists'

function wrongDelete(part: string, applied: TextOp, op: TextOp): never {
  throw new Error(`wrong subdelete (${part})`, { cause: { applied, op } })
}

/** A delete less what the applied one has taken already. Both must agree about the text that they share. */
function deleteOverDelete(applied: DeleteTextOp, op: DeleteTextOp): TextOp[] {
  const gone = applied.delete
  const text = op.delete
  const goneEnd = applied.pos + gone.length
  const end = op.pos + text.length
  if (end <= applied.pos) return [op]
  if (goneEnd <= op.pos) return [{ ...op, pos: op.pos - gone.length }]
  const lead = applied.pos - op.pos
  if (lead <= 0 && goneEnd >= end) {
    if (gone.substr(-lead, text.length) !== text) wrongDelete('A', applied, op)
    return []
  }
  if (lead > 0 && goneEnd < end) {
    if (text.substr(lead, gone.length) !== gone) wrongDelete('B', applied, op)
    return [{ ...op, delete: text.slice(0, lead) + text.slice(lead + gone.length) }]
  }
  if (lead === 0) {
    if (!text.startsWith(gone)) wrongDelete('C', applied, op)
    return [{ ...op, delete: text.slice(gone.length) }]
  }
  if (lead > 0) {
    if (!gone.startsWith(text.slice(lead))) wrongDelete('D', applied, op)
    return [{ ...op, delete: text.slice(0, lead) }]
  }
  const shared = gone.slice(-lead)
  if (!text.startsWith(shared)) wrongDelete('E', applied, op)
  return [{ ...op, pos: applied.pos, delete: text.slice(shared.length) }]
}

/** A formatted span less the part that the applied delete took out of it. */
function retainOverDelete(applied: DeleteTextOp, op: RetainTextOp): TextOp[] {
  const goneEnd = applied.pos + applied.delete.length
  const end = op.pos + op.retain
  if (goneEnd <= op.pos) return [{ ...op, pos: op.pos - applied.delete.length }]
  if (end <= applied.pos) return [op]
  const overlap = Math.min(end, goneEnd) - Math.max(op.pos, applied.pos)
  if (overlap === op.retain) return []
  return [{ ...op, pos: Math.min(applied.pos, op.pos), retain: op.retain - overlap }]
}

/** An operation of the second list, rewritten to follow an applied one of the first. */
function transformTextOp(applied: TextOp, op: TextOp): TextOp[] {
  if (isInsert(applied)) {
    const { pos } = applied
    const { length } = applied.insert
    const moved = { ...op, pos: op.pos + length }
    if (isInsert(op)) return op.pos <= pos ? [op] : [moved]
    if (pos <= op.pos) return [moved]
    if (isDelete(op)) {
      if (op.pos + op.delete.length <= pos) return [op]
      // Text typed into a span that the other side deletes stays: nobody would find what is missing.
      const inside = pos - op.pos
      return [
        { ...op, delete: op.delete.slice(0, inside) },
        { ...op, pos: op.pos + length, delete: op.delete.slice(inside) },
      ]
    }
    return pos <= op.pos + op.retain ? [{ ...op, retain: op.retain + length }] : [op]
  }
  if (isDelete(applied)) {
    if (isDelete(op)) return deleteOverDelete(applied, op)
    if (!isInsert(op)) return retainOverDelete(applied, op)
    if (op.pos <= applied.pos) return [op]
    return [{ ...op, pos: Math.max(applied.pos, op.pos - applied.delete.length) }]
  }
  const formatted = isInsert(op) && applied.pos < op.pos && op.pos <= applied.pos + applied.retain
  return [formatted ? { ...op, attrs: { ...op.attrs, ...applied.attrs } } : op]
}

/** Where both sides formatted the same characters, the first one's attributes give way to the second's. */
function retainUnderRetain(op: RetainTextOp, applied: RetainTextOp): TextOp[] {
  const end = op.pos + op.retain
  const start = Math.max(op.pos, applied.pos)
  const stop = Math.min(end, applied.pos + applied.retain)
  const rest = Object.fromEntries(Object.entries(op.attrs).filter(([key]) => !(key in applied.attrs)))
  const left = Object.keys(rest).length
  if (start >= stop || left === Object.keys(op.attrs).length) return [op]
  const parts = [
    { ...op, retain: start - op.pos },
    { ...op, pos: start, retain: left > 0 ? stop - start : 0, attrs: rest },
    { ...op, pos: stop, retain: end - stop },
  ]
  return parts.filter(({ retain }) => retain > 0)
}

/** An operation of the first list, rewritten to follow an applied one of the second. */
function transformTextOpOver(op: TextOp, applied: TextOp): TextOp[] {
  if (isInsert(op) && isInsert(applied) && op.pos === applied.pos)
    return [{ ...op, pos: op.pos + applied.insert.length }]
  if ('retain' in op && 'retain' in applied) return retainUnderRetain(op, applied)
  return transformTextOp(applied, op)
}

type Pair = readonly [first: readonly TextOp[], second: readonly TextOp[]]

/** Two edits of one text, each rewritten to follow the other. */
const transformTextPair = (first: TextOp, second: TextOp): Pair => [
  transformTextOpOver(first, second),
  transformTextOp(first, second),
]

/** Both make the same repair: letters that both insert at one place are the same, as the second has them. */
function transformRepairs(first: TextOp, second: TextOp): Pair {
  const isSame = isInsert(first) && isInsert(second) && first.pos === second.pos && first.insert === second.insert
  if (!isSame) return transformTextPair(first, second)
  const { pos, insert } = second
  const attrs = attributeChanges(first.attrs ?? {}, second.attrs ?? {})
  const was = Object.fromEntries(Object.keys(attrs).map((key) => [key, first.attrs?.[key]]))
  return [[], Object.keys(attrs).length > 0 ? [{ pos, retain: insert.length, attrs, was }] : []]
}

/**
 * Two lists of edits of one text, each rewritten to follow the other. Where both insert at one place the second's
 * text stands in front, where both format the same characters the second's values win.
 */
export const transformTextOps = (first: readonly TextOp[], second: readonly TextOp[], areRepairs = false) =>
  transformLists(first, second, areRepairs ? transformRepairs : transformTextPair)

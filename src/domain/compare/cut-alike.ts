import { type Document, emptyRichText, type Paragraph, splitRichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { wordDiff } from '#domain/operations'

/** Where in the older text that stands which ends at an offset of the newer one. */
function offsetBefore(older: string, newer: string, offset: number): number {
  let [read, written] = [0, 0]
  for (const [side, { length }] of wordDiff(older, newer)) {
    if (side >= 0 && written + length > offset) return side > 0 ? read : read + offset - written
    if (side <= 0) read += length
    if (side >= 0) written += length
  }
  return read
}

const textOf = (paragraph: Paragraph | undefined) => paragraph?.content?.text ?? ''

/**
 * The older version with its paragraphs cut where they were cut since, so that locked pages begin with one of their own:
 * nobody wrote anything there.
 */
export function cutAlike(older: Document, newer: Document): Document {
  const pieces = newer.order.flatMap((id) => {
    const piece = newer.paragraphs[id]
    return piece?.splitFrom && !older.paragraphs[id] && older.paragraphs[piece.splitFrom] ? piece : []
  })
  if (!pieces.length) return older
  const paragraphs = { ...older.paragraphs }
  const behind = new Map<Id, Id[]>()
  for (const piece of pieces) {
    const origin = piece.splitFrom!
    const others = behind.get(origin) ?? []
    const headId = others.at(-1) ?? origin
    const head = paragraphs[headId]!
    const before = textOf(newer.paragraphs[headId])
    const offset = offsetBefore(textOf(head), before + textOf(piece), before.length)
    const [first, second] = splitRichText(head.content ?? emptyRichText, offset)
    paragraphs[headId] = { ...head, content: first }
    paragraphs[piece.id] = { ...head, id: piece.id, content: second }
    behind.set(origin, [...others, piece.id])
  }
  return { ...older, paragraphs, order: older.order.flatMap((id) => [id, ...(behind.get(id) ?? [])]) }
}

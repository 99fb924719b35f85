import type { DocumentState, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { compileOps } from '../compile'
import { applyPathOps, edit, insertAfter, remove } from '../path-ops'
import { containerOf, fieldPath } from '../places'
import type { ParagraphOp, PathOp } from '../types'
import { shiftOf } from './shift-of'

/** What an operation changes inside one paragraph: its texts, its fields, its child orders. */
function changesInside(state: DocumentState, id: Id, op: ParagraphOp): readonly PathOp[] {
  const [kind, params] = op
  if (kind === 'change-content' || kind === 'set-fields') return params.id === id ? compileOps(state, [op]) : []
  const { ids = [], from, to } = shiftOf(op) ?? {}
  return [
    ...(kind === 'split' && params.id === id ? [edit(fieldPath(id), params.cutOps)] : []),
    ...(from && containerOf(from.path) === id ? [remove(from.path, ids)] : []),
    ...(to && containerOf(to.path) === id ? [insertAfter(to.path, to.after, ids)] : []),
  ]
}

function changed(paragraph: Paragraph, by: ParagraphOp): Paragraph {
  const { id } = paragraph
  const state = { document: { paragraphs: { [id]: paragraph }, order: [] } }
  const changes = changesInside(state, id, by)
  return changes.length === 0 ? paragraph : applyPathOps(state, changes).document.paragraphs[id]!
}

/** The operation with the paragraphs that it carries brought up to date, so that undoing it gives back all of them. */
export function withChanges(op: ParagraphOp, by: ParagraphOp): ParagraphOp {
  const [kind, params] = op
  if (kind === 'merge' || kind === 'split')
    return [kind, { ...params, secondParagraph: changed(params.secondParagraph, by) }] as ParagraphOp
  if ((kind !== 'insert-paragraphs-after' && kind !== 'remove-paragraphs-after') || params.orderOnly) return op
  const paragraphs = params.paragraphs.map((paragraph) => changed(paragraph, by))
  if (kind === 'insert-paragraphs-after') return [kind, { ...params, paragraphs }]
  const { were = [] } = params
  const news = params.paragraphs.filter(
    (paragraph, index) => paragraph !== paragraphs[index] && were.every(({ id }) => id !== paragraph.id),
  )
  return [kind, { ...params, paragraphs, ...(news.length > 0 && { were: [...were, ...news] }) }]
}

/** Whether an operation holds the paragraph with all that is in it. */
export const carries = (op: ParagraphOp, id: Id | undefined): boolean => {
  const [kind, params] = op
  if (id === undefined) return false
  if (kind === 'merge' || kind === 'split') return params.secondParagraph.id === id
  if (kind !== 'insert-paragraphs-after' && kind !== 'remove-paragraphs-after') return false
  return !params.orderOnly && params.paragraphs.some((paragraph) => paragraph.id === id)
}

/** Whether the paragraph is gone for good after an operation. */
export const removes = (op: ParagraphOp, id: Id | undefined) =>
  (op[0] === 'remove-paragraphs-after' || op[0] === 'merge') && carries(op, id)

/** The paragraphs that an operation carries follow what the other one does inside them. */
export function withCarried(op: ParagraphOp, by: ParagraphOp): ParagraphOp {
  const { from, to } = shiftOf(by) ?? {}
  const inside = [from, to].some((place) => place && carries(op, containerOf(place.path)))
  const own = by[0] === 'set-fields' && carries(op, by[1].id)
  return inside || own ? withChanges(op, by) : op
}

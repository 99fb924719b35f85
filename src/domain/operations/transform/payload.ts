import type { DocumentState, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { compileOps } from '../compile'
import { applyPathOps, edit, insertAfter, remove } from '../path-ops'
import { containerOf, fieldPath } from '../places'
import type { ParagraphOp, PathOp } from '../types'
import { shiftOf } from './shift-of'

/** What an operation changes inside one paragraph: its texts, its fields, its child orders. */
function changesInside(state: DocumentState, id: Id, op: ParagraphOp): PathOp[] {
  const [kind, params] = op
  if (kind === 'change-content' || kind === 'set-fields') return params.id === id ? compileOps(state, [op]) : []
  const { ids = [], from, to } = shiftOf(op) ?? {}
  return [
    ...(kind === 'split' && params.id === id ? [edit(fieldPath(id), params.cutOps)] : []),
    ...(from && containerOf(from.path) === id ? ids.map((moved) => remove(from.path, moved)) : []),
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
  return [kind, { ...params, paragraphs: params.paragraphs.map((paragraph) => changed(paragraph, by)) }]
}

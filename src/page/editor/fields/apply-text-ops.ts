import { Fragment, Slice } from 'prosemirror-model'
import { type Selection, TextSelection, type Transaction } from 'prosemirror-state'
import type { TextOp } from '#domain/operations'
import { inlineNode } from './content'
import { type MarkKey, markKeys } from './marks'

/** Marks a transaction as made by text operations: these are known outside already and never leave the field again. */
export const fromOutside = 'from-outside'

/**
 * A caret stays behind what stood before it, so text that others write at the same place runs on for itself; a selection
 * doesn't grow over it either.
 */
function keepSelection(tr: Transaction, { empty, anchor, head }: Selection): void {
  const side = (position: number, other: number) => (empty || position > other ? -1 : 1)
  const moved = (position: number, other: number) => tr.mapping.map(position, side(position, other))
  tr.setSelection(TextSelection.create(tr.doc, moved(anchor, head), moved(head, anchor)))
}

/** The same edits on the editor's side. */
export function applyTextOpsTo(tr: Transaction, textOps: readonly TextOp[]): Transaction {
  const { schema } = tr.doc.type
  const { selection } = tr
  tr.setMeta(fromOutside, true)
  for (const op of textOps) {
    if ('delete' in op) tr.replace(op.pos, op.pos + op.delete.length)
    else if ('insert' in op)
      tr.replace(op.pos, op.pos, new Slice(Fragment.from(inlineNode(schema, op.insert, op.attrs)), 0, 0))
    else {
      const end = op.pos + op.retain
      for (const key of markKeys) {
        const type = schema.marks[key]
        if (!type || !(key in op.attrs)) continue
        const value = op.attrs[key as MarkKey]
        if (value) tr.addMark(op.pos, end, type.create({ value }))
        else tr.removeMark(op.pos, end, type)
      }
    }
  }
  keepSelection(tr, selection)
  return tr
}

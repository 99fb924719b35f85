import { Fragment, Slice } from 'prosemirror-model'
import type { Transaction } from 'prosemirror-state'
import type { TextOp } from '#domain/operations'
import { inlineNode } from './content'
import { type MarkKey, markKeys } from './marks'

/** Marks a transaction as made by text operations: these are known outside already and never leave the field again. */
export const fromOutside = 'from-outside'

/** The same edits on the editor's side. The caret stays with the text around it. */
export function applyTextOpsTo(tr: Transaction, textOps: readonly TextOp[]): Transaction {
  const { schema } = tr.doc.type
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
  return tr
}

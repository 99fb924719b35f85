import { type DocumentState, mainOrder, type OrderPath } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { compileOps } from './compile'
import { samePath } from './places'
import type { ParagraphOp, PathOp } from './types'

/**
 * What operations do to these paragraphs in the script's own order, as changes of another order that holds them too.
 * While changes are tracked, text that others had before stays there as deleted: only what is new can leave.
 */
export function orderOpsFor(
  state: DocumentState,
  orderPath: OrderPath,
  ops: readonly ParagraphOp[],
  paragraphIds: ReadonlySet<Id>,
  { tracksChanges = false } = {},
): PathOp[] {
  const { paragraphs = {}, order = [] } = state.document ?? {}
  const has = (id: unknown) => paragraphIds.has(id as Id)
  return compileOps(state, ops).flatMap((op): PathOp[] => {
    if (!samePath(op.path, mainOrder)) return []
    if ('remove' in op)
      return has(op.remove) && (!tracksChanges || paragraphs[op.remove as Id]?.ins) ? [{ ...op, path: orderPath }] : []
    if (!('items' in op) || !has(op.after ?? order[0])) return []
    const items = op.items.filter((id) => !(tracksChanges && has(id) && paragraphs[id as Id]?.del))
    return items.length > 0 ? [{ ...op, path: orderPath, items }] : []
  })
}

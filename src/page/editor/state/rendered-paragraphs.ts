import { mainOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  applyPathOps,
  compileOps,
  type OpKind,
  opOrderPath,
  type ParagraphOp,
  type PathOp,
  samePath,
} from '#domain/operations'
import { type Interceptor, set } from '#page/core'

/** One change of the main order, made to the part of it that is drawn; nothing when that part doesn't notice. */
function mirrored(rendered: readonly Id[], order: readonly Id[], op: PathOp): PathOp | undefined {
  if ('remove' in op) return rendered.some((id) => op.remove.has(id)) ? { ...op, path: [] } : undefined
  if (!('items' in op) || op.items.length === 0) return undefined
  const follows = op.after === undefined ? rendered[0] === order[0] : rendered.includes(op.after as Id)
  return follows ? { ...op, path: [] } : undefined
}

const keepsOrders: ReadonlySet<OpKind> = new Set(['change-content', 'set-fields'])

/** What goes on in other orders, such as that of all taggings, changes nothing of what is drawn. */
function changesMainOrder(op: ParagraphOp): boolean {
  const [kind, params] = op
  if (keepsOrders.has(kind)) return false
  const left = kind === 'paragraphs/move' ? [params.fromPath ?? mainOrder] : []
  return [opOrderPath(op), ...left].some((path) => samePath(path, mainOrder))
}

/** More new paragraphs than a window shows wait until the page is laid out: thousands may come at once. */
const windowful = 200

/** A new paragraph is drawn in the same moment in which it stands in the document, before the page is laid out anew. */
export const mirrorRenderedParagraphs: Interceptor = ({ db }, effects) => {
  const { docOps = [] } = effects
  const before = db.ui.viewportState?.renderedParagraphIds
  if (!docOps.some(changesMainOrder) || !before || !db.document) return effects
  let order = db.document.order
  let rendered = before
  for (const op of compileOps(db, docOps)) {
    if (!samePath(op.path, mainOrder)) continue
    const change = mirrored(rendered, order, op)
    if (change) rendered = applyPathOps(rendered, [change])
    order = applyPathOps(order, [{ ...op, path: [] }])
  }
  if (rendered === before) return effects
  const update = set(['ui', 'viewportState', 'renderedParagraphIds'], rendered.slice(0, before.length + windowful))
  return { ...effects, dbUpdates: [...(effects.dbUpdates ?? []), update] }
}

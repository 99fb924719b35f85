import { mainOrder } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { applyPathOps, compileOps, type OpKind, type PathOp, samePath, set } from '#domain/operations'
import type { Path } from '#domain/paths'
import { keepBranchScope, keepMergeOrder, keepTranslationPairs, localOps } from './edit-rules'
import type { Registries } from './registries'
import { type AppEvent, event, type Interceptor } from './types'
import { recordEdits } from './undo'

const refuseWhenReadOnly: Interceptor = ({ db, translate }, effects) => {
  if (localOps(effects).length === 0) return effects
  // The unsent work is being handed over as it stands, and a notice covers the document.
  if (db.ui.forked) return {}
  if (!db.ui.readOnly) return effects
  const text = translate('document.read-only', 'Insufficient rights to edit this document')
  return { dispatch: [event('add-toast', { kind: 'error', text })] }
}

/** One change of the main order, made to the part of it that is drawn; nothing when that part doesn't notice. */
function mirrored(rendered: readonly Id[], order: readonly Id[], op: PathOp): PathOp | undefined {
  if ('remove' in op) return rendered.includes(op.remove as Id) ? { ...op, path: [] } : undefined
  if (!('items' in op) || op.items.length === 0) return undefined
  const follows = op.after === undefined ? rendered[0] === order[0] : rendered.includes(op.after as Id)
  return follows ? { ...op, path: [] } : undefined
}

const keepsOrders: ReadonlySet<OpKind> = new Set(['change-content', 'set-fields'])

/** More new paragraphs than a window shows wait until the page is laid out: thousands may come at once. */
const windowful = 200

/** A new paragraph is drawn in the same moment in which it stands in the document, before the page is laid out anew. */
const mirrorRenderedParagraphs: Interceptor = ({ db }, effects) => {
  const { docOps = [] } = effects
  const before = db.ui.viewportState?.renderedParagraphIds
  if (docOps.every(([kind]) => keepsOrders.has(kind)) || !before || !db.document) return effects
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

const agree = (a: Path, b: Path) => {
  const length = Math.min(a.length, b.length)
  for (let index = 0; index < length; index++) if (a[index] !== b[index]) return false
  return true
}

/** Lets events follow a change of the state, whoever makes it. */
const runPathWatchers: Interceptor = ({ db, registry }, effects) => {
  const watchers = Object.values(registry('pathWatchers'))
  if (watchers.length === 0) return effects
  const changes = [...(effects.dbUpdates ?? []), ...(effects.docOps?.length ? compileOps(db, effects.docOps) : [])]
  const due = watchers.filter(({ paths }) => paths.some((path) => changes.some((change) => agree(path, change.path))))
  const events: AppEvent[] = []
  for (const { event } of due) if (!events.some((other) => equal(other, event))) events.push(event)
  return events.length > 0 ? { ...effects, dispatchAfter: [...(effects.dispatchAfter ?? []), ...events] } : effects
}

/** The rules that hold whatever a page consists of; the others come with their features. */
export const interceptors = {
  'read-only': refuseWhenReadOnly,
  'branch-copy': keepBranchScope,
  translation: keepTranslationPairs,
  'merge-view': keepMergeOrder,
  undo: recordEdits,
  'rendered-paragraphs': mirrorRenderedParagraphs,
  'path-watchers': runPathWatchers,
} satisfies Registries['interceptors']

/*
 * Refuses edits that would change which paragraphs there are, or their order, while a merge is on
 * the page. Returning undefined lets the edit pass; returning effects refuses it with a toast and
 * a report.
 */
import type { OpKind } from '#domain/operations'
import { type EditRule, event } from '#page/core'

const changesOrder: ReadonlySet<OpKind> = new Set([
  'remove-paragraphs-after',
  'insert-paragraphs-after',
  'paragraphs/move',
  'merge',
  'split',
])

/** Two versions lie over each other here, paragraph by paragraph. */
export const keepOrder: EditRule = ({ db, event: refused, translate }, ops) => {
  // One such operation among several is enough to refuse them together.
  if (db.topic[0] !== 'merge' || !ops.some(([kind]) => changesOrder.has(kind))) return undefined
  const text = translate('merge.order', "Can't add/remove paragraphs in merge view")
  return {
    dispatch: [event('add-toast', { kind: 'error', text, duration: 5000 })],
    reportError: { kind: 'merge--paragraph-order-change', data: { event: refused, ops }, level: 'warning' },
  }
}

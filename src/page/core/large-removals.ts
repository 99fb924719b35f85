import type { ParagraphOp } from '#domain/operations'
import { reportError } from './error-reports'
import type { System } from './system'

const usual = 30

const removedIds = ([kind, params]: ParagraphOp) =>
  kind === 'remove-paragraphs-after' && !params.remote ? params.paragraphs.map(({ id }) => id) : []

/** So many paragraphs gone at once are seldom meant. The edit stands and can be undone, but somebody should look at it. */
export function reportLargeRemoval(system: System, ops: readonly ParagraphOp[]): void {
  const removed = ops.flatMap(removedIds)
  if (removed.length <= usual || system.db.topic[0] === 'merge') return
  const data = { count: removed.length, removed, kinds: ops.map(([kind]) => kind) }
  reportError(system, { kind: 'remove-paragraphs-after--too-many', data, level: 'warning' })
}

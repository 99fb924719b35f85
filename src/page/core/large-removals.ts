import type { ParagraphOp } from '#domain/operations'
import { reportError } from './error-reports'
import type { System } from './system'

const usual = 30
/** They say where to look; all of a long script would be more than a report may hold. */
const named = 10

const removedIds = ([kind, params]: ParagraphOp) =>
  kind === 'remove-paragraphs-after' && !params.remote ? params.paragraphs.map(({ id }) => id) : []

/** So many paragraphs gone at once are seldom meant. The edit stands and can be undone, but somebody should look at it. */
export function reportLargeRemoval(system: System, ops: readonly ParagraphOp[]): void {
  const removed = ops.flatMap(removedIds)
  if (removed.length <= usual || system.db.topic[0] === 'merge') return
  const kinds = [...new Set(ops.map(([kind]) => kind))]
  const data = { count: removed.length, first: removed.slice(0, named), kinds }
  reportError(system, { kind: 'remove-paragraphs-after--too-many', data, level: 'warning' })
}

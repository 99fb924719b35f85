import type { Batches, ParagraphOp } from '#domain/operations'
import type { Id, Version } from '#protocol'
import type { Services } from '../context'
import { outdated } from '../refusal'
import type { ChangeRow } from '../store/rows'
import type { DraftLogs } from './draft-logs'

/** A client's work as it was made on one version, and as it has to be on a later one. */
export interface Followed {
  baseId: Version
  ops: Batches
  /** What the client has to apply over its own work to come to the later version. */
  others: Batches
}

interface Message {
  baseId: Version
  ops: Batches
  id?: Id
}

/** Pairs of operations that are compared in a few milliseconds. */
const quickWork = 10_000
/** A job takes so many pairs, in so many changes at most. */
const longestWork = 5_000_000
const mostChanges = 5_000

/** One with many paragraphs, fields or changes of a text is compared by each of them. */
function sizeOf([, params]: ParagraphOp): number {
  if ('paragraphs' in params) return params.paragraphs.length
  if ('ids' in params) return params.ids.length
  if ('textOps' in params) return params.textOps.length
  return 'new' in params ? Object.keys(params.new).length : 1
}
const countIn = (batches: Batches) => batches.flat().reduce((sum, op) => sum + sizeOf(op), 0)
const countOps = (changes: readonly ChangeRow[]) => changes.reduce((sum, { ops }) => sum + countIn(ops), 0)

/** Whether the rest can be done between two other requests. */
function isQuick(drafts: DraftLogs, draftId: Id, { baseId, ops }: Followed): boolean {
  const recent = drafts.recentAfter(draftId, baseId)
  return recent !== undefined && countOps(recent) * countIn(ops) <= quickWork
}

/**
 * Whoever comes back after a long time has much to catch up with, or brings much. Nothing of it is refused: it is done by
 * a worker, piece by piece, until so little is left that the usual way is fast. Nothing when it is from the start.
 */
export function followBeside(
  { drafts, workers }: Pick<Services, 'drafts' | 'workers'>,
  accountId: Id,
  draftId: Id,
  { id, baseId, ops }: Message,
): Promise<Followed | undefined> | undefined {
  const start: Followed = { baseId, ops, others: [] }
  return isQuick(drafts, draftId, start) ? undefined : follow(start)

  async function follow(step: Followed): Promise<Followed> {
    if (isQuick(drafts, draftId, step)) return step
    if (!drafts.knows(draftId, step.baseId)) throw outdated()
    // Sent again, it isn't rewritten over itself.
    const own = id === undefined ? undefined : drafts.changeOfMessage(draftId, id, baseId)
    if (own && step.baseId === own.previous) return follow({ ...step, baseId: own.version, ops: [] })
    const upTo = own && step.baseId < own.version ? own.previous : drafts.version(draftId)
    const most = Math.min(mostChanges, Math.ceil(longestWork / (countIn(step.ops) + 1)))
    const changes = await drafts.storedChanges(draftId, step.baseId, upTo, most)
    const since = changes.map((change) => change.ops)
    // What is written doesn't wait for a PDF that its writer asked for.
    const [others, rewritten] = await workers.run(`writing ${accountId}`, 'follow', { since, ops: step.ops })
    return follow({ baseId: changes.at(-1)!.version, ops: rewritten, others: [...step.others, ...others] })
  }
}

import { type Batches, transformBatches } from '#domain/operations'
import type { Id, Version } from '#protocol'
import { logger } from '../log'
import { outdated, Refusal } from '../refusal'
import type { ChangeRow } from '../store/rows'
import type { DraftLogs } from './draft-logs'

const log = logger('sync')

export interface NewChange {
  messageId: Id
  accountId: Id
  /** The version that the operations were made on. */
  baseId: Version
  ops: Batches
}

export const opsOf = (changes: readonly ChangeRow[]): Batches => changes.flatMap(({ ops }) => ops)

/**
 * Rewrites a client's operations to follow what was accepted since their base, and makes them a change of the draft.
 * `others` is what the client has to apply over its own work.
 */
export function acceptChange(
  drafts: DraftLogs,
  draftId: Id,
  { messageId, accountId, baseId, ops }: NewChange,
): { change: ChangeRow; others: Batches } {
  const since = drafts.changesAfter(draftId, baseId)
  if (!since) throw outdated()
  try {
    const [others, own] = transformBatches(opsOf(since), ops)
    const change = drafts.append(draftId, messageId, accountId, own)
    // Whoever joined lines that are gone here may have said something about them where they saw them.
    if (since.length > 0) drafts.keepTextMoves(draftId, ops.flat())
    return { change, others }
  } catch (error) {
    log.warn(`draft ${draftId} refused message ${messageId}`, error)
    throw new Refusal('invalid', 'These changes do not fit the document.')
  }
}

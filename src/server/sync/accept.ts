import type { Document, DocumentState } from '#domain/document'
import { applyOps, type Batches, type ParagraphOp, transformBatches } from '#domain/operations'
import type { Id, Version } from '#protocol'
import { logger } from '../log'
import { Refusal } from '../refusal'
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

const inserted = ([kind, params]: ParagraphOp): readonly { id: Id }[] => {
  if (kind === 'insert-paragraphs-after') return params.orderOnly ? [] : params.paragraphs
  return kind === 'split' ? [params.secondParagraph] : []
}

/** The document after the operations; throws when one can't be applied or would put a paragraph there twice. */
function tryOps(document: Document, ops: Batches): Document {
  let state: DocumentState = { document }
  for (const op of ops.flat()) {
    const twice = inserted(op).find(({ id }) => state.document?.paragraphs[id])
    if (twice) throw new Error(`Paragraph ${twice.id} is there already`)
    state = applyOps(state, [op])
  }
  return state.document!
}

/**
 * Rewrites a client's operations to follow what was accepted since their base, tries them on the document as it is
 * now, and writes them into the log. `others` is what the client has to apply over its own work.
 */
export function acceptChange(
  drafts: DraftLogs,
  draftId: Id,
  { messageId, accountId, baseId, ops }: NewChange,
): { change: ChangeRow; others: Batches } {
  const since = drafts.changesAfter(draftId, baseId)
  if (!since) throw new Refusal('outdated', 'This version of the draft is not known any more.')
  let accepted: { others: Batches; own: Batches; document: Document }
  try {
    const [others, own] = transformBatches(opsOf(since), ops)
    accepted = { others, own, document: tryOps(drafts.document(draftId), own) }
  } catch (error) {
    log.warn(`draft ${draftId} refused message ${messageId}`, error)
    throw new Refusal('invalid', 'These changes do not fit the document.')
  }
  const { others, own, document } = accepted
  return { change: drafts.append(draftId, { messageId, accountId, ops: own }, document), others }
}

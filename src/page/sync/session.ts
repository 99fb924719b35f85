import type { Id } from '#domain/ids'
import { type Batches, type ParagraphOp, takePiece } from '#domain/operations'
import type { AppDb, Topic } from '#page/core'
import type { LocalWork, OpsMessage, SyncSession } from '#protocol'

export const noLocalWork: LocalWork = { writeBuffer: [], writes: [] }

export const localWork = (db: AppDb): LocalWork => db.ui.localWork ?? noLocalWork

export const sameTopic = (a: Topic | undefined, b: Topic | undefined): boolean =>
  a !== undefined && b !== undefined && a.length === b.length && a.every((part, index) => part === b[index])

/** Nothing in flight and nothing waiting: the server has everything that was typed. */
export const settled = (session: SyncSession | undefined): boolean => !session?.inFlight && !session?.pending.length

export const syncSettled = (db: AppDb): boolean => settled(db.syncSession)

/** Settled, and no write under way holds anything back. */
export const syncClean = (db: AppDb): boolean => syncSettled(db) && localWork(db).writeBuffer.length === 0

/**
 * Whether a message may go out now. While the stored work is what a restart would go on from, only the very message
 * that it holds may leave: any other would reach the server a second time, under another id.
 */
export function mayLeave(db: AppDb, messageId?: Id): boolean {
  const { writeToken, unconfirmed, storedId } = localWork(db)
  if (!db.env.connected || db.ui.forked || writeToken || db.sessionState.reauthPending) return false
  return !unconfirmed || storedId === messageId
}

/** An operation as it travels: without what only this page needs to know of it. */
const wireOp = ([kind, { remote: _r, noUndo: _n, squashed: _s, ...params }]: ParagraphOp) =>
  [kind, params] as unknown as ParagraphOp

export const wireOps = (ops: readonly ParagraphOp[]) => ops.map(wireOp)

const wireBatches = (batches: Batches): Batches => batches.map(wireOps)

/**
 * A slow line carries it, packed, well before anybody wonders whether it stands, and the server takes it in without keeping
 * others waiting.
 */
const longestMessage = 250_000

/** The session with as much of what waits in flight as makes one message. */
export function withNextMessage(session: SyncSession, id: Id, topic: Topic): SyncSession & { inFlight: OpsMessage } {
  const [ops, pending] = takePiece(session.pending, longestMessage)
  return { ...session, pending, inFlight: { id, topic, baseId: session.baseId!, ops: wireBatches(ops) } }
}

export const countOps = (batches: Batches = []): number => batches.reduce((sum, ops) => sum + ops.length, 0)

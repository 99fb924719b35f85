import type { Time } from '#domain/ids'
import { mergeOpLists, type ParagraphOp, type PathOp } from '#domain/operations'
import {
  type AppDb,
  at,
  defineEvents,
  type EffectsMap,
  event,
  mergeEffects,
  type NoParams,
  type System,
  set,
} from '#page/core'
import type { OpsMessage } from '#protocol'
import { askLocalDb } from './components'
import { localWork, mayLeave, syncSettled, wireOps, withNextMessage } from './session'
import { addWork, canStoreWork } from './stored-work'

declare module '#page/core' {
  interface UiState {
    /** When the page began to wait for the server to take what was typed. */
    unsentSince?: Time
  }
  interface Events {
    'publish-ops': NoParams
    'watch-unsent-work': NoParams
    'store-unsent-work': { since: Time; lastAckAt?: Time }
  }
}

/** How long typed text may be in this page alone while the line seems to work. */
const patience = 1_000
/** … and where little has to be written, or the line is known to be down. */
const shortPatience = 100
const manyChanges = 100
const firstStallCheck = 30_000

/** Takes what the writer did to the document into the session, and onto the disk where a restart would look for it. */
export function bufferOps(system: System, ops: readonly ParagraphOp[]): void {
  const { db } = system
  const { syncSession, topic } = db
  const local = ops.filter(([, { remote }]) => !remote)
  const { writeToken, writeBuffer, unconfirmed, writes } = localWork(db)
  const { changesSince } = system.components
  const goesToDisk = (unconfirmed || writeToken !== undefined) && local.length > 0
  if (!goesToDisk && (unconfirmed || db.ui.recordSteps !== undefined)) changesSince.add(ops)
  if (local.length === 0 || !syncSession) return
  const batches = writeToken ? writeBuffer : syncSession.pending
  const merged = [...batches.slice(0, -1), ...mergeOpLists(batches.at(-1), local)]
  system.store.apply([
    set(writeToken ? at('ui', 'localWork', 'writeBuffer') : at('syncSession', 'pending'), merged),
    ...(unconfirmed ? [set(['ui', 'localWork', 'dirty'], true)] : []),
  ])
  // Also while the record is being written: the disk puts them behind it, whether this page lives to see that or not.
  if (!goesToDisk) return
  if (changesSince.count === 0) askLocalDb(system, addWork(topic, writes, wireOps(local)))
  else system.dispatch(event('wip-append-failed', { topic }))
}

/** Everything that goes with a message's way out; the channel reports a closed line, and the rejoin sends again. */
export function sendOps(db: AppDb, message: OpsMessage, now: Time): EffectsMap {
  const { syncMirror, syncStallCheck } = db.ui
  const since = syncMirror?.inFlight ? syncMirror.inFlightSince : now
  const updates: PathOp[] = [
    set(['syncSession', 'inFlight'], message),
    set(['ui', 'syncMirror', 'inFlight'], true),
    set(['ui', 'syncMirror', 'inFlightSince'], since),
  ]
  const { id } = message
  return {
    channelMessages: [
      { command: ['ops-message', message], onSuccess: event('ops-ack', {}), onFailure: event('ops-refused', { id }) },
    ],
    dbUpdates: syncStallCheck ? updates : [...updates, set(['ui', 'syncStallCheck'], { id })],
    dispatch: syncStallCheck ? [] : [{ event: event('sync-stall-check', { id }), delayMs: firstStallCheck }],
  }
}

function canPublish(db: AppDb): boolean {
  const { inFlight, pending = [] } = db.syncSession ?? {}
  return db.ui.joined === true && !inFlight && pending.length > 0 && !localWork(db).unconfirmed && mayLeave(db)
}

/** Runs after every event, so what was typed leaves at once. */
export function publishAfterEvent(system: System): void {
  if (canPublish(system.db)) system.process(event('publish-ops'))
  const { db } = system
  if (db.ui.unsentSince === undefined && !syncSettled(db) && !localWork(db).unconfirmed && canStoreWork(db))
    system.process(event('watch-unsent-work'))
  if (system.components.changesSince.count >= manyChanges && syncSettled(db) && !localWork(db).unconfirmed)
    system.process(event('store-progress'))
}

export const events = defineEvents({
  'publish-ops': ({ db, now, newId }) => {
    const { syncSession, topic } = db
    if (!canPublish(db) || !syncSession) return undefined
    const session = withNextMessage(syncSession, newId(), topic)
    const taken = { dbUpdates: [set(['syncSession'], session)] }
    return mergeEffects(taken, sendOps(db, session.inFlight, now))
  },
  'watch-unsent-work': ({ db, now }) => ({
    dbUpdates: [set(['ui', 'unsentSince'], now)],
    dispatch: [
      {
        event: event('store-unsent-work', { since: now, lastAckAt: db.syncSession?.lastAckAt }),
        delayMs: db.env.connected && db.ui.recordSteps === undefined ? patience : shortPatience,
      },
    ],
  }),
  'store-unsent-work': ({ db }, { since, lastAckAt }) => {
    if (db.ui.unsentSince !== since) return undefined
    const slow = !syncSettled(db) && db.syncSession?.lastAckAt === lastAckAt
    return {
      dbUpdates: [set(['ui', 'unsentSince'], undefined)],
      dispatchAfter: slow ? [event('write-wip', { topic: db.topic, reason: 'unacknowledged' })] : undefined,
    }
  },
})

import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  mergeEffects,
  type NoParams,
  set,
  type Topic,
} from '#page/core'
import type { LocalWork, OpsMessage, SyncSession, Version } from '#protocol'
import type { StoredStep } from './changes-since'
import type { StoredWork } from './local-db'
import { localWork, noLocalWork, sameTopic, syncSettled } from './session'
import type { LocalDbRequest } from './types'
import { atRest } from './work-store'

declare module '#page/core' {
  interface Events {
    'wip-written': { token: Id }
    'wip-write-failed': { token: Id; timedOut?: boolean; last?: boolean }
    /** The stored work has a gap now: only a new record mends it. */
    'wip-append-failed': { topic: Topic }
    /** Puts the settled document on the disk, so that little has to be written once something is unsent. */
    'keep-record': { topic: Topic; isFarewell?: boolean }
    'record-lost': { topic: Topic }
    /** The server has everything, and the disk gets what has changed since it heard of the document. */
    'store-progress': NoParams
    /** The stored work holds this message in flight. */
    'session-stored': { topic: Topic; id: Id }
    'session-overdue': { topic: Topic; id: Id }
  }
}

const writeTimeout = 15_000
const wakingPause = 1_000
/** A restart has to go through all that stands behind a record. */
const mostSteps = 300
/** On a bad line every acknowledgement brings a write; reports need the latest ones only. */
const keptWrites = 50

/**
 * Whether the open draft is here as somebody wrote it. A server that has lost the draft knows of nobody's right to write,
 * but only writers have a record of it on the disk.
 */
export const isOfWriter = (db: AppDb): boolean =>
  !db.ui.readOnly || db.ui.recordSteps !== undefined || localWork(db).unconfirmed === true

const openDraft = ({ topic, drafts }: AppDb) => (topic[0] === 'drafts' ? drafts?.[topic[1] ?? ''] : undefined)

export const canStoreWork = (db: AppDb): boolean => !db.ui.syncError?.shown && couldBeStored(db)

const couldBeStored = (db: AppDb): boolean => db.env.localDb?.up !== false && belongsOnDisk(db)

/** Whoever goes leaves a copy on this machine, also where the database is away just then. */
export const canLeaveWork = (db: AppDb): boolean => !db.ui.syncError?.shown && belongsOnDisk(db)

const belongsOnDisk = (db: AppDb): boolean =>
  !db.ui.diskTaken &&
  !db.env.sessionOnly &&
  db.document !== undefined &&
  db.syncSession?.baseId !== undefined &&
  openDraft(db) !== undefined

/**
 * Another account's work waits on the disk until that account comes back. A server may have lost it: then the same person
 * begins a new one with the same address.
 */
export const isOwnWork = (
  { currentAccount }: AppDb,
  { accountId, email }: Pick<StoredWork, 'accountId' | 'email'>,
): boolean =>
  accountId === undefined || accountId === currentAccount?.id || (!!email && email === currentAccount?.email)

/** The open draft with everything in it that the server hasn't confirmed. */
export function workToStore(db: AppDb, writeId: Id, reason: string, time: Time): StoredWork | undefined {
  const { topic, document, syncSession } = db
  const draft = openDraft(db)
  if (!document || !syncSession || !draft) return undefined
  const { writes, writeBuffer } = localWork(db)
  return {
    topic,
    accountId: db.currentAccount?.id,
    email: db.currentAccount?.email,
    writeId,
    writes: [...writes, { writeId, reason, time }].slice(-keptWrites),
    appVersion: db.env.version,
    syncSession: { ...syncSession, pending: [...syncSession.pending, ...writeBuffer] },
    draft: { ...draft, document },
  }
}

/** From now on the stored work is what a restart goes on from, with whatever is added to it. */
function nowStored({ ui }: AppDb, session: SyncSession): EffectsMap {
  const { writes, writeBuffer } = ui.localWork ?? noLocalWork
  const pending = [...session.pending, ...writeBuffer]
  return {
    dbUpdates: [
      set(['syncSession', 'pending'], pending),
      set(['ui', 'localWork'], {
        unconfirmed: true,
        dirty: pending.length > 0,
        storedId: session.inFlight?.id,
        writeBuffer: [],
        writes,
      }),
    ],
  }
}

/** The work is safe again: a disk that failed keeps the writer no longer. */
export const endDiskError = ({ ui }: AppDb) => (ui.syncError?.diskError ? [set(['ui', 'syncError'], undefined)] : [])

/** Somebody is there, and the page may be gone in the next moment. */
const cannotWait: ReadonlySet<string> = new Set(['on-exit', 'page-hidden', 'logout'])

/**
 * Another window may have the document by the time a page wakes, and the disk with it. That is heard first: a record that was
 * written now would take the place of what the other one has there, and a step would come too late for it.
 */
const onceAwake = ({ now, awakeSince }: EventContext, write: AppEvent): EffectsMap | undefined =>
  now - awakeSince < wakingPause ? { dispatch: [{ event: write, delayMs: awakeSince + wakingPause - now }] } : undefined

export const addWork = (topic: Topic, writes: LocalWork['writes'], ops: readonly ParagraphOp[]): LocalDbRequest => ({
  query: ['db/add-wip', { topic, writeId: writes.at(-1)!.writeId, ops }],
  onFailure: event('wip-append-failed', { topic }),
})

/** A step behind the record on the disk; nothing where there can't be one. */
function nextStep(db: AppDb, session: SyncSession, ends: Pick<StoredStep, 'onSuccess' | 'onFailure'>): EffectsMap {
  const { writeId } = localWork(db).writes.at(-1) ?? {}
  return canStoreWork(db) && writeId !== undefined ? { storeStep: { topic: db.topic, writeId, session, ...ends } } : {}
}

/**
 * The session goes on with a message that a restart has to know of. It is put behind the stored work, with what the
 * document got from the server since: a long script isn't written again for every answer. Then the message leaves.
 */
export function storeSession(db: AppDb, session: SyncSession & { inFlight: OpsMessage }): EffectsMap {
  const { topic } = db
  const { id } = session.inFlight
  return {
    ...nextStep(db, session, {
      onSuccess: event('session-stored', { topic, id }),
      onFailure: event('wip-append-failed', { topic }),
    }),
    dbUpdates: [set(['syncSession'], session), ...stepCounted(db)],
    dispatch: [{ event: event('session-overdue', { topic, id }), delayMs: writeTimeout }],
  }
}

const stepCounted = ({ ui }: AppDb) =>
  ui.recordSteps === undefined ? [] : [set(['ui', 'recordSteps'], ui.recordSteps + 1)]

/** The record that was kept at rest becomes what a restart goes on from. */
function goOnFromRecord(db: AppDb, session: SyncSession): EffectsMap {
  const { topic, env, ui } = db
  return {
    ...nextStep(db, session, { onFailure: event('wip-append-failed', { topic }) }),
    dbUpdates: [
      set(['ui', 'localWork'], {
        ...localWork(db),
        unconfirmed: true,
        dirty: session.pending.length > 0,
        storedId: session.inFlight?.id,
      }),
      ...stepCounted(db),
    ],
    // Otherwise the answer to what is on its way brings the next message.
    dispatchAfter: env.connected && !(ui.joined && session.inFlight) ? [event('rejoin-topic')] : undefined,
  }
}

/** The server has everything. The record stays for the next time that something is unsent, unless it has grown long. */
function keepRecord(db: AppDb, session: SyncSession): EffectsMap {
  const { topic, ui } = db
  const steps = ui.recordSteps ?? 0
  if (!canStoreWork(db) || ui.readOnly) return dropRecord(topic)
  if (steps >= mostSteps) return { ...dropRecord(topic), dispatch: [event('cache-draft-offline', { topic })] }
  return {
    ...nextStep(db, session, { onFailure: event('record-lost', { topic }) }),
    dbUpdates: [set(['ui', 'recordSteps'], steps + 1)],
  }
}

const dropRecord = (topic: Topic): EffectsMap => ({
  dbUpdates: [set(['ui', 'recordSteps'], undefined)],
  localDb: [{ query: ['db/reset-wip', { topic }] }],
})

/**
 * Beside each copy that this machine keeps of what its people may write stands its version, so that a server which has
 * lost that can get it back.
 */
export const writtenHere = (draftId: Id, versionId: Version | undefined) =>
  [['writtenDrafts', draftId], versionId] as const

const waitsForDisk = (db: AppDb, topic: Topic, id: Id): boolean => {
  const { unconfirmed, writeToken, storedId } = localWork(db)
  const waits = unconfirmed === true && !writeToken && storedId !== id
  return waits && sameTopic(topic, db.topic) && db.syncSession?.inFlight?.id === id
}

export const events = defineEvents({
  'session-stored': ({ db }, { topic, id }) =>
    waitsForDisk(db, topic, id)
      ? {
          dbUpdates: [set(['ui', 'localWork', 'storedId'], id)],
          dispatchAfter: db.env.connected ? [event('rejoin-topic')] : undefined,
        }
      : undefined,
  'session-overdue': ({ db }, { topic, id }) =>
    waitsForDisk(db, topic, id) ? { dispatchAfter: [event('write-wip', { topic, reason: 'overdue' })] } : undefined,
  'write-wip': (context, params) => {
    const { db, now, newId } = context
    const { topic, reason, diskWorksAgain } = params
    const isPossible = diskWorksAgain ? couldBeStored(db) : canStoreWork(db)
    if (!sameTopic(topic, db.topic) || localWork(db).writeToken || !isPossible) return undefined
    const { unconfirmed } = localWork(db)
    const isKnown = db.ui.joined || !isOfWriter(db) || db.sessionState.reauthPending
    if (isKnown && syncSettled(db) && !unconfirmed) return undefined
    const later = cannotWait.has(reason) ? undefined : onceAwake(context, event('write-wip', params))
    if (later) return later
    if (db.ui.recordSteps !== undefined && !unconfirmed && db.syncSession) return goOnFromRecord(db, db.syncSession)
    const work = workToStore(db, newId(), reason, now)
    if (!work) return undefined
    const token = work.writeId
    return {
      dbUpdates: [set(['ui', 'localWork'], { ...localWork(db), writeToken: token, writes: work.writes })],
      localDb: [
        {
          query: ['db/init-wip', work],
          onSuccess: event('wip-written', { token }),
          onFailure: event('wip-write-failed', { token }),
        },
      ],
      dispatch: [{ event: event('wip-write-failed', { token, timedOut: true }), delayMs: writeTimeout }],
    }
  },
  'wip-written': ({ db }, { token }) =>
    localWork(db).writeToken === token && db.syncSession
      ? mergeEffects(nowStored(db, db.syncSession), {
          dbUpdates: endDiskError(db),
          dispatchAfter: db.env.connected ? [event('rejoin-topic')] : undefined,
        })
      : undefined,
  'wip-write-failed': ({ db }, { token, timedOut, last }) => {
    const { writeToken, writeBuffer, ...work } = localWork(db)
    if (writeToken !== token || !db.syncSession) return undefined
    // A page that the browser had paused hears of the time-out before it hears that all went well.
    if (timedOut && !last)
      return { dispatch: [{ event: event('wip-write-failed', { token, timedOut, last: true }), delayMs: wakingPause }] }
    const dispatchAfter: AppEvent[] = [
      event('sync-shutdown', { diskError: true, timedOut, kind: 'db--wip-init-fail' }),
      ...(db.env.connected ? [event('rejoin-topic')] : []),
    ]
    // The record may still come to be, and then a restart goes on from it; from an older one it would send twice.
    if (timedOut) {
      const writeIds = work.writes.map(({ writeId }) => writeId).filter((writeId) => writeId !== token)
      const localDb = [{ query: ['db/void-wips', { writeIds }] as const }]
      return { ...nowStored(db, db.syncSession), localDb, dispatchAfter }
    }
    return {
      dbUpdates: [
        set(['syncSession', 'pending'], [...db.syncSession.pending, ...writeBuffer]),
        set(['ui', 'localWork'], { ...work, writeBuffer: [] }),
      ],
      dispatchAfter,
    }
  },
  'wip-append-failed': ({ db }, { topic }) =>
    localWork(db).unconfirmed && db.env.localDb?.up !== false
      ? { dispatchAfter: [event('write-wip', { topic, reason: 'append-failed' })] }
      : undefined,
  'end-local-work': ({ db }, { topic, rejoin, recordGone }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    return mergeEffects(recordGone || !db.syncSession ? dropRecord(topic) : keepRecord(db, db.syncSession), {
      dbUpdates: [set(['ui', 'localWork'], { writes: localWork(db).writes, writeBuffer: [] })],
      tellWindows: ['work-arrived', { topic }],
      dispatchAfter: rejoin ? [event('rejoin-topic')] : undefined,
    })
  },
  'keep-record': (context, params) => {
    const { topic, isFarewell } = params
    const { db, now, newId } = context
    const { unconfirmed, writeToken } = localWork(db)
    const { forked } = db.ui
    const { reauthPending } = db.sessionState
    const isFree = !unconfirmed && !writeToken && !forked && !reauthPending && canStoreWork(db)
    if (!isFree || !sameTopic(topic, db.topic)) return undefined
    const later = isFarewell ? undefined : onceAwake(context, event('keep-record', params))
    if (later) return later
    const work = workToStore(db, newId(), atRest, now)
    return (
      work && {
        dbUpdates: [set(['ui', 'localWork'], { ...localWork(db), writes: work.writes }), set(['ui', 'recordSteps'], 0)],
        localDb: [{ query: ['db/init-wip', work], onFailure: event('record-lost', { topic }) }],
      }
    )
  },
  'record-lost': ({ db }, { topic }) =>
    sameTopic(topic, db.topic) && !localWork(db).unconfirmed && db.ui.recordSteps !== undefined
      ? dropRecord(topic)
      : undefined,
  'store-progress': ({ db }) =>
    db.syncSession && db.ui.recordSteps !== undefined ? keepRecord(db, db.syncSession) : undefined,
})

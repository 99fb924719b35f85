import type { Id, Time } from '#domain/ids'
import { type ParagraphOp, set } from '#domain/operations'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  mergeEffects,
  type NoParams,
  type Topic,
} from '#page/core'
import type { LocalWork, SyncSession } from '#protocol'
import type { StoredWork } from './local-db'
import { localWork, noLocalWork, sameTopic, syncClean, syncSettled } from './session'
import type { LocalDbRequest } from './types'

declare module '#page/core' {
  interface Events {
    'wip-written': { token: Id }
    'wip-write-failed': { token: Id; timedOut?: boolean; last?: boolean }
    /** The stored work has a gap now: only a new record mends it. */
    'wip-append-failed': { topic: Topic }
    /** The stored work holds this message in flight. */
    'session-stored': { topic: Topic; id: Id }
    'session-overdue': { topic: Topic; id: Id }
    'open-local-db': NoParams
    'db-opened': NoParams
    'disk-looked-through': { topic: Topic; value?: unknown }
    'db-down': { message: string; kind?: string }
  }
}

const writeTimeout = 15_000
const wakingPause = 1_000
const reopenPause = 10_000
const reopenings = 3
/** On a bad line every acknowledgement brings a write; reports need the latest ones only. */
const keptWrites = 50

/** Someone who signed in for this session only leaves nothing on the machine. */
const sessionOnly = (db: AppDb) => db.env.storedValues?.['use-session-storage'] === true

const openDraft = ({ topic, drafts }: AppDb) => (topic[0] === 'drafts' ? drafts?.[topic[1] ?? ''] : undefined)

export const canStoreWork = (db: AppDb): boolean => !db.ui.syncError?.shown && couldBeStored(db)

const couldBeStored = (db: AppDb): boolean =>
  db.env.localDb?.up !== false &&
  !db.ui.diskTaken &&
  !sessionOnly(db) &&
  db.document !== undefined &&
  db.syncSession?.baseId !== undefined &&
  openDraft(db) !== undefined

/** Another account's work waits on the disk until that account comes back. */
export const isOwnWork = ({ currentAccount }: AppDb, { accountId }: Pick<StoredWork, 'accountId'>): boolean =>
  accountId === undefined || accountId === currentAccount?.id

/** The open draft with everything in it that the server hasn't confirmed. */
export function workToStore(db: AppDb, writeId: Id, reason: string, time: Time): StoredWork | undefined {
  const { topic, document, syncSession } = db
  const draft = openDraft(db)
  if (!document || !syncSession || !draft) return undefined
  const { writes, writeBuffer } = localWork(db)
  return {
    topic,
    accountId: db.currentAccount?.id,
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

export const addWork = (topic: Topic, writes: LocalWork['writes'], ops: readonly ParagraphOp[]): LocalDbRequest => ({
  query: ['db/add-wip', { topic, writeId: writes.at(-1)!.writeId, ops }],
  onFailure: ['wip-append-failed', { topic }],
})

/**
 * The session goes on with a message that a restart has to know of. It is put behind the stored work, with what the
 * document got from the server since: a long script isn't written again for every answer. Then the message leaves.
 */
export function storeSession(db: AppDb, session: SyncSession, taken: readonly ParagraphOp[] = []): EffectsMap {
  const { topic } = db
  const { writeId } = localWork(db).writes.at(-1) ?? {}
  const dbUpdates = [set(['syncSession'], session)]
  if (!canStoreWork(db) || !session.inFlight || writeId === undefined) return { dbUpdates }
  const { id } = session.inFlight
  return {
    dbUpdates,
    localDb: [
      {
        query: ['db/add-wip', { topic, writeId, ops: taken, session }],
        onSuccess: ['session-stored', { topic, id }],
        onFailure: ['wip-append-failed', { topic }],
      },
    ],
    dispatch: [{ event: ['session-overdue', { topic, id }], delayMs: writeTimeout }],
  }
}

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
          dispatchAfter: db.env.connected ? [['rejoin-topic']] : undefined,
        }
      : undefined,
  'session-overdue': ({ db }, { topic, id }) =>
    waitsForDisk(db, topic, id) ? { dispatchAfter: [['write-wip', { topic, reason: 'overdue' }]] } : undefined,
  'write-wip': ({ db, now, newId }, { topic, reason, diskWorksAgain }) => {
    const isPossible = diskWorksAgain ? couldBeStored(db) : canStoreWork(db)
    if (!sameTopic(topic, db.topic) || localWork(db).writeToken || !isPossible) return undefined
    if (db.ui.joined && syncSettled(db) && !localWork(db).unconfirmed) return undefined
    const work = workToStore(db, newId(), reason, now)
    if (!work) return undefined
    const token = work.writeId
    return {
      dbUpdates: [set(['ui', 'localWork'], { ...localWork(db), writeToken: token, writes: work.writes })],
      localDb: [
        {
          query: ['db/init-wip', work],
          onSuccess: ['wip-written', { token }],
          onFailure: ['wip-write-failed', { token }],
        },
      ],
      dispatch: [{ event: ['wip-write-failed', { token, timedOut: true }], delayMs: writeTimeout }],
    }
  },
  'wip-written': ({ db }, { token }) =>
    localWork(db).writeToken === token && db.syncSession
      ? mergeEffects(nowStored(db, db.syncSession), {
          dbUpdates: endDiskError(db),
          dispatchAfter: db.env.connected ? [['rejoin-topic']] : undefined,
        })
      : undefined,
  'wip-write-failed': ({ db }, { token, timedOut, last }) => {
    const { writeToken, writeBuffer, ...work } = localWork(db)
    if (writeToken !== token || !db.syncSession) return undefined
    // A page that the browser had paused hears of the time-out before it hears that all went well.
    if (timedOut && !last)
      return { dispatch: [{ event: ['wip-write-failed', { token, timedOut, last: true }], delayMs: wakingPause }] }
    const dispatchAfter: AppEvent[] = [
      ['sync-shutdown', { diskError: true, timedOut, kind: 'db--wip-init-fail' }],
      ...(db.env.connected ? [['rejoin-topic'] as const] : []),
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
      ? { dispatchAfter: [['write-wip', { topic, reason: 'append-failed' }]] }
      : undefined,
  'end-local-work': ({ db }, { topic, rejoin }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    return {
      dbUpdates: [set(['ui', 'localWork'], { writes: localWork(db).writes, writeBuffer: [] })],
      localDb: [{ query: ['db/reset-wip', { topic }] }],
      dispatchAfter: rejoin ? [['rejoin-topic']] : undefined,
    }
  },

  'open-local-db': ({ db }) => ({
    dbUpdates: [set(['env', 'localDb', 'attempt'], (db.env.localDb?.attempt ?? 0) + 1)],
    localDbOpen: true,
  }),
  'db-opened': ({ db }) => {
    const { topic, ui, env } = db
    const { unconfirmed } = localWork(db)
    const diskWorksAgain = ui.syncError?.diskError
    const dbUpdates = [set(['env', 'localDb'], { up: true })]
    if (ui.diskTaken)
      return {
        dbUpdates,
        localDb: [{ query: ['db/read-wip', { topic }], onSuccess: ['disk-looked-through', { topic }] }],
      }
    // The line holds and the disk takes no new record: without the old one, no restart can send its words again.
    if (diskWorksAgain && unconfirmed && env.connected)
      return {
        dbUpdates,
        localDb: [{ query: ['db/reset-wip', { topic }], onSuccess: ['end-local-work', { topic, rejoin: true }] }],
      }
    return {
      dbUpdates,
      // What was typed while the database was away is missing in it.
      dispatchAfter:
        unconfirmed || diskWorksAgain ? [['write-wip', { topic, reason: 'db-opened', diskWorksAgain }]] : undefined,
    }
  },
  'disk-looked-through': ({ db }, { topic, value }) =>
    sameTopic(topic, db.topic) && value === undefined ? { dbUpdates: [set(['ui', 'diskTaken'], false)] } : undefined,
  'db-down': ({ db, translate }, { message, kind }) => {
    const { attempt = 1 } = db.env.localDb ?? {}
    const closing = message.includes('The database connection is closing.')
    const shown = db.ui.syncError?.shown
    const paused = closing && db.env.background && !db.env.native
    const warning: AppEvent = [
      'add-toast',
      {
        kind: 'warn',
        heading: translate('sync.no-disk', 'No offline support'),
        text: translate('sync.no-disk-text', 'The app cannot access your disk, so we cannot offer offline support.'),
      },
    ]
    const stuck = attempt >= reopenings && localWork(db).unconfirmed && !syncClean(db)
    return {
      dbUpdates: [set(['env', 'localDb'], { up: false, closing, attempt })],
      reportError: shown ? undefined : { kind: 'db--down', data: { message, kind }, level: 'warning' },
      dispatch: [
        ...(attempt < reopenings ? [{ event: ['open-local-db'] as const, delayMs: reopenPause * attempt }] : []),
        ...(attempt === 1 && !shown && db.currentAccount && !paused ? [warning] : []),
        ...(stuck ? [['sync-shutdown', { diskError: true, kind: 'db--down' }] as const] : []),
      ],
    }
  },
})

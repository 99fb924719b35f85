import type { Id, Time } from '#domain/ids'
import { applyOps, type Batches, catchUp, followServer, type ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  logger,
  mergeEffects,
  rememberRemoteOps,
  set,
  type Topic,
} from '#page/core'
import type { OpsAck, RemoteOps, TopicJoined, Version } from '#protocol'
import { faultPause, whenAgain } from './answers'
import { fork } from './forks'
import { heldBack, holdsBack } from './holding-back'
import { caretOfWriter, takeSelections, tellSelectionAgain } from './presence'
import { sendOps } from './publishing'
import { localWork, sameTopic, syncSettled, withNextMessage } from './session'
import { endDiskError, storeSession } from './stored-work'
import type { Refused } from './types'

const log = logger('sync')

declare module '#page/core' {
  interface UiState {
    /** The server can't take the message in flight just now. */
    serverFault?: { since: Time; told?: boolean }
  }
  interface Events {
    'ops-ack': { response?: OpsAck }
    'ops-refused': { id: Id } & Refused
    'topic-joined': { response?: TopicJoined }
    'remote-ops-message': RemoteOps
    /** A single change is longer than anything the server takes. */
    'changes-too-large': { topic: Topic }
  }
}

/** A fault may pass unnoticed. What lasts, the writer should know of. */
const longestFault = 10_000

/** What the server accepted as it fits this document, and what still waits as it has to be sent now. */
type Followed = Omit<ReturnType<typeof followServer>, 'state'>

const asRemote = ([kind, params]: ParagraphOp) => [kind, { ...params, remote: true }] as ParagraphOp

/** The document follows the server's: what comes from there, where the session stands now, and what undo must know. */
const followed = (db: AppDb, { ops, waiting }: Followed, baseId: Version): EffectsMap => ({
  docOps: ops.map(asRemote),
  dbUpdates: [
    set(['syncSession', 'baseId'], baseId),
    set(['syncSession', 'pending'], waiting),
    ...takeSelections(db),
    ...(db.ui.heldBackSince === undefined ? [] : [dissoc(['ui'], 'heldBackSince')]),
    ...rememberRemoteOps(db, ops),
  ],
})

/** The next message after an acknowledged one. It may have to be on the disk before it leaves. */
function nextMessage({ db, now, newId }: EventContext, baseId: Version, waiting: Batches): EffectsMap {
  const { topic, syncSession, ui } = db
  const { unconfirmed } = localWork(db)
  const mirror = set(['ui', 'syncMirror'], { ...ui.syncMirror, inFlight: waiting.length > 0, lastAckAt: now })
  if (waiting.length === 0)
    return {
      dbUpdates: [set(['syncSession', 'inFlight'], undefined), mirror, ...endDiskError(db)],
      dispatchAfter: unconfirmed ? [event('end-local-work', { topic })] : [],
    }
  const session = withNextMessage({ ...syncSession, baseId, lastAckAt: now, pending: waiting }, newId(), topic)
  if (unconfirmed) return mergeEffects({ dbUpdates: [mirror] }, storeSession(db, session))
  return mergeEffects({ dbUpdates: [set(['syncSession'], session), mirror] }, sendOps(db, session.inFlight, now))
}

export const events = defineEvents({
  'ops-ack': (context, { response: ack }) => {
    const { db, now } = context
    const { syncSession, topic } = db
    if (!ack || !syncSession || syncSession.inFlight?.id !== ack.id || !sameTopic(ack.topic, topic))
      return {
        reportError: {
          kind: 'backend--unexpected-ack',
          data: { inFlight: syncSession?.inFlight?.id, topic, id: ack?.id, ackTopic: ack?.topic, joined: ack?.joined },
          level: 'warning',
        },
      }
    // What is being stored holds this message in flight. The rejoin after the write asks for the answer again.
    if (localWork(db).writeToken || db.ui.forked) return undefined
    const waiting = heldBack(db, now, ack.ops.flat())
    if (waiting) return waiting
    let step: Followed
    try {
      step = followServer(db, ack.ops, syncSession.pending)
    } catch (error) {
      return fork(context, 'transform-error--fork', error)
    }
    log.debug('acknowledged', ack.id, ack.newBaseId)
    return mergeEffects(
      followed(db, step, ack.newBaseId),
      {
        dbUpdates: [
          set(['syncSession', 'lastAckAt'], now),
          ...(db.ui.serverFault ? [set(['ui', 'serverFault'], undefined)] : []),
          ...(ack.joined ? [set(['ui', 'joined'], true)] : []),
          ...(ack.joined && ack.participants?.length ? [set(['ui', 'participants'], ack.participants)] : []),
          ...(ack.revision === undefined ? [] : [set(['ui', 'revision'], ack.revision)]),
        ],
        reportError: ack.reportRequested ? { kind: 'backend--requested-crumbs' } : undefined,
      },
      nextMessage(context, ack.newBaseId, step.waiting),
    )
  },
  'ops-refused': (context, { id, error, response }) => {
    const { db, now } = context
    if (db.ui.forked) return undefined
    // Sent twice, it was taken once. But whoever is refused the second time may have lost the right to be here.
    if (db.syncSession?.inFlight?.id !== id)
      return db.ui.joined && whenAgain(error) === 'never' ? { dispatchAfter: [event('rejoin-topic')] } : undefined
    // Not now, but perhaps later: what was written waits on the disk.
    if (response?.body?.topic)
      return { dispatchAfter: [event('document-archived', { topic: db.topic, reason: 'archived' })] }
    if (error?.code === 'too-large') return { dispatchAfter: [event('changes-too-large', { topic: db.topic })] }
    // Until then the message stays in flight: whoever connects again sends it again.
    const again = whenAgain(error)
    if (again === 'never') return fork(context, 'ops-refused--fork', error)
    if (again === 'connected') return undefined
    const { since, told = false } = db.ui.serverFault ?? { since: now }
    const isNews = !told && now - since > longestFault && error?.message !== undefined
    return {
      dbUpdates: [set(['ui', 'serverFault'], { since, told: told || isNews })],
      dispatch: [
        { event: event('rejoin-topic'), delayMs: faultPause },
        ...(isNews ? [event('add-toast', { kind: 'warn', text: error.message })] : []),
      ],
    }
  },
  'topic-joined': (context, { response: joined }) => {
    const { db, now } = context
    const { syncSession } = db
    const { writeToken, unconfirmed } = localWork(db)
    if (!joined || !syncSession || !sameTopic(joined.topic, db.topic) || db.ui.forked) return undefined
    // The session has moved on since it asked, and whatever moved it joins again.
    if (writeToken || unconfirmed || syncSession.inFlight || joined.baseId !== syncSession.baseId) return undefined
    const waiting = heldBack(db, now, joined.ops.flat())
    if (waiting) return waiting
    let step: Followed
    try {
      step = catchUp(db, joined.ops, syncSession.pending)
    } catch (error) {
      return fork(context, 'transform-error--fork', error)
    }
    const { participants, locked, revision } = joined
    return mergeEffects(followed(db, step, joined.newBaseId), {
      dbUpdates: [
        set(['ui', 'joined'], true),
        set(['ui', 'participants'], participants),
        set(['ui', 'locked'], locked),
        set(['ui', 'revision'], revision),
        ...tellSelectionAgain(db),
        ...(step.waiting.length === 0 ? endDiskError(db) : []),
      ],
    })
  },
  'remote-ops-message': ({ db, now }, message) => {
    const { topic, ops, baseId, newBaseId } = message
    const { syncSession, ui } = db
    const { writeToken, unconfirmed } = localWork(db)
    if (!syncSession || !sameTopic(topic, db.topic) || !ui.joined || ui.forked) return undefined
    // The next acknowledgement, or the join after a write, brings the same operations.
    if (!syncSettled(db) || writeToken || unconfirmed || holdsBack(db, now))
      return { dbUpdates: caretOfWriter(db, message) }
    if (baseId !== syncSession.baseId)
      return newBaseId > (syncSession.baseId ?? 0) ? { dispatchAfter: [event('rejoin-topic')] } : undefined
    const remote = ops.flat()
    const waiting = heldBack(db, now, remote)
    if (waiting) return waiting
    try {
      applyOps(db, remote)
    } catch (error) {
      // Nothing of ours is unsent, so the server's document simply takes the place of this one.
      return {
        reportError: { kind: 'remote-ops--failed', error, data: { topic, baseId, newBaseId } },
        dispatch: [event('switch-topic', { topic, force: true, noOfflineCache: true })],
      }
    }
    return mergeEffects(followed(db, { ops: remote, waiting: [] }, newBaseId), {
      dbUpdates: caretOfWriter(db, message),
    })
  },
})

import { followServer } from '#domain/operations'
import type { Path } from '#domain/paths'
import {
  type AppEvent,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  type NoParams,
  set,
} from '#page/core'
import {
  type FoundWork,
  holdsWork,
  isOwnWork,
  type Refused,
  sameTopic,
  whenAgain,
  withNextMessage,
  writtenHere,
} from '#page/sync'
import type { Id, OpsAck, SyncSession, Topic, Version } from '#protocol'
import { storeOffline } from './leaving'
import { documentOf } from './recovery'
import type { DraftRecord } from './types'

/*
 * A window brings to the server what was written in the draft that it shows. What was written in others, such as a copy
 * that somebody left without a line, goes out here. Each message lies on the disk before it leaves, as those of an open
 * draft do: whoever opens the draft meanwhile goes on from there, and the server takes nothing twice.
 *
 * Where the server's data went back to an older copy, the draft may be gone there, and a record in which nothing is unsent
 * may be the last that has it. Where somebody has deleted or merged the draft, or taken the right to write in it, nobody can
 * send what lies here, and who wrote it may never find the way to it. So each record is either known to the server or handed
 * over.
 */

/** Something that is sent; as soon as somebody opens the draft, its `job` is no longer the one that counts. */
export interface Sending {
  topic: Topic
  job: Id
}

type SentWork = FoundWork & { writeId: Id; syncSession: SyncSession }

declare module '#page/core' {
  interface Environment {
    /** Drafts whose work is being sent though no window shows them, and by which job. */
    leftWork?: Readonly<Record<Id, Id>>
  }
  interface Events {
    'send-left-work': NoParams
    'left-records-listed': { value?: readonly (Path | number)[] }
    /** No window has it open; those that come wait for this one. */
    'left-record-led': { topic: Topic }
    'left-work-read': Sending & { value?: FoundWork }
    'send-left-message': Sending & { work: SentWork }
    'left-message-refused': Sending & { work: SentWork } & Refused
    'left-version-sought': Sending & { work: SentWork; response?: { versions: readonly Version[] } }
    'left-message-taken': Sending & { work: SentWork; response?: OpsAck }
    'left-work-ended': Sending & { hasArrived?: boolean } & Refused
  }
}

const pauseAfterFault = 30_000

/** On the disk first, then to the server. */
function nextMessage(sending: Sending, work: SentWork, id: Id, ops: FoundWork['buffered'][number] = []): EffectsMap {
  const { topic } = sending
  const session = withNextMessage(work.syncSession, id, topic)
  const next = { ...work, syncSession: session, buffered: [...work.buffered, ops] }
  return {
    localDb: [
      {
        query: ['db/add-wip', { topic, writeId: work.writeId, ops, session }],
        onSuccess: event('send-left-message', { ...sending, work: next }),
        onFailure: event('left-work-ended', sending),
      },
    ],
  }
}

/** Begins with what lies on the disk, unless the draft was opened in the meantime: then it is led for that. */
export function beginJob({ db, newId }: EventContext, topic: Topic, read: (job: Sending) => AppEvent) {
  const sending = { topic, job: newId() }
  return sameTopic(topic, db.topic)
    ? undefined
    : {
        dbUpdates: [set(['env', 'leftWork', topic[1]!], sending.job)],
        localDb: [
          {
            query: ['db/read-wip', { topic }] as const,
            onSuccess: read(sending),
            onFailure: event('left-work-ended', sending),
          },
        ],
      }
}

export const end = (sending: Sending): EffectsMap => ({ dispatchAfter: [event('left-work-ended', sending)] })

/** The report ends the job. A new account is told of it once it has a desk. */
export function handOver({ db }: EventContext, sending: Sending, work: FoundWork, isLost?: true): EffectsMap {
  if (!db.currentAccount?.complete) return end(sending)
  const whole = { ...work, draft: { ...work.draft, document: documentOf(work) } }
  return { dispatchAfter: [event('report-wip', { ...sending, work: whole, isLost })] }
}

/** The draft as it lies on the disk after it was left with nothing unsent. */
function arrived(sending: Sending, record: DraftRecord): EffectsMap {
  const { topic } = sending
  return {
    dbUpdates: [dissoc(['drafts'], record.id)],
    localDb: [
      storeOffline(record),
      { query: ['db/set-cache', { entries: [writtenHere(record.id, record.versionId)] }] },
      {
        query: ['db/reset-wip', { topic }],
        onSuccess: event('left-work-ended', { ...sending, hasArrived: true }),
        onFailure: event('left-work-ended', sending),
      },
    ],
  }
}

/** Once somebody has opened the draft, it is theirs. */
export const whileLeft =
  <P extends Sending>(handle: (context: EventContext, params: P) => EffectsMap | undefined) =>
  (context: EventContext, params: P) =>
    context.db.env.leftWork?.[params.topic[1]!] === params.job ? handle(context, params) : undefined

export const events = defineEvents({
  'send-left-work': ({ db }) =>
    db.env.connected
      ? { localDb: [{ query: ['db/list', { store: 'wip' }], onSuccess: event('left-records-listed', {}) }] }
      : undefined,
  'left-records-listed': ({ db }, { value = [] }) => {
    const topics = value.filter((key) => typeof key !== 'number').map((key) => key as unknown as Topic)
    return {
      leadFreeTopics: topics
        .filter((topic) => topic[0] === 'drafts' && !sameTopic(topic, db.topic))
        .map((topic) => ({ name: topic[1]!, onSuccess: event('left-record-led', { topic }) })),
    }
  },
  'left-record-led': (context, { topic }) => beginJob(context, topic, (sending) => event('left-work-read', sending)),
  'left-work-read': whileLeft(({ db, newId }, { value: work, ...sending }) => {
    const { writeId, syncSession, draft, unreadable } = work ?? {}
    const canBeSent = syncSession?.baseId !== undefined && draft?.document !== undefined && !unreadable
    if (!work || !writeId || !canBeSent || !isOwnWork(db, work)) return end(sending)
    const sent = { ...work, writeId, syncSession }
    if (!holdsWork(work))
      return {
        channelMessages: [
          {
            command: ['find-lost-versions', { versions: [syncSession.baseId!] }],
            onSuccess: event('left-version-sought', { ...sending, work: sent }),
            onFailure: event('left-work-ended', sending),
          },
        ],
      }
    return syncSession.inFlight
      ? { dispatchAfter: [event('send-left-message', { ...sending, work: sent })] }
      : nextMessage(sending, sent, newId())
  }),
  'send-left-message': whileLeft((_context, { work, ...sending }) => ({
    channelMessages: [
      {
        command: ['ops-message', work.syncSession.inFlight!],
        onSuccess: event('left-message-taken', { ...sending, work }),
        onFailure: event('left-message-refused', { ...sending, work }),
      },
    ],
  })),
  'left-message-refused': whileLeft((context, { work, error, response, ...sending }) => {
    if (error?.code === 'outdated') return handOver(context, sending, work, true)
    // An archived draft may come back, and whoever opens one with too much in it is asked what to do.
    const waits = response?.body?.topic !== undefined || error?.code === 'too-large'
    return whenAgain(error) === 'never' && !waits
      ? handOver(context, sending, work)
      : { dispatchAfter: [event('left-work-ended', { ...sending, error })] }
  }),
  'left-version-sought': whileLeft((context, { work, response, ...sending }) =>
    response?.versions.length ? handOver(context, sending, work, true) : end(sending),
  ),
  'left-message-taken': whileLeft(({ newId, now }, { work, response, ...sending }) => {
    const { ops, newBaseId } = response!
    const { inFlight: _taken, ...session } = work.syncSession
    try {
      const step = followServer({ document: documentOf(work) }, ops, session.pending)
      const { document } = step.state
      const syncSession = { ...session, baseId: newBaseId, lastAckAt: now, pending: step.waiting }
      return step.waiting.length > 0
        ? nextMessage(sending, { ...work, syncSession }, newId(), step.ops)
        : arrived(sending, {
            ...work.draft,
            document,
            versionId: newBaseId,
            complete: true,
            fresh: true,
          } as DraftRecord)
    } catch (error) {
      // Whoever opens the draft finds it as it is, and is told.
      return {
        reportError: { kind: 'drafts--left-work-failed', error, data: { topic: sending.topic }, level: 'warning' },
        dispatchAfter: [event('left-work-ended', sending)],
      }
    }
  }),
  'left-work-ended': whileLeft((_context, { topic, hasArrived, error }) => ({
    dbUpdates: [dissoc(['env', 'leftWork'], topic[1]!)],
    ...(hasArrived && { tellWindows: ['work-arrived', { topic }] }),
    yieldTopic: { name: topic[1]! },
    dispatch: whenAgain(error) === 'later' ? [{ event: event('send-left-work'), delayMs: pauseAfterFault }] : [],
  })),
})

import { keyText } from '#domain/paths'
import { defineEvents, type EditRule, type EffectsMap, type EventContext, event, set, type Topic } from '#page/core'
import { type ErrorCode, type Id, type RecoveryAnswer, remoteQuery, type Script } from '#protocol'
import { whenAgain } from './answers'
import type { FoundWork, StoredWork } from './local-db'
import { countOps, sameTopic } from './session'
import { canStoreWork, workToStore } from './stored-work'
import type { Refused, RequestError } from './types'

interface WorkToReport {
  topic: Topic
  work: FoundWork | StoredWork
  isLost?: boolean
  /** Which of those for drafts that no window had open. */
  job?: Id
}

declare module '#page/core' {
  interface Events {
    'fork-stored': { topic: Topic; response?: { reference: string } }
    'fork-refused': { topic: Topic; work: StoredWork } & Refused
    /** Hands work to the server that can't be sent as operations any more; only then it is dropped here. */
    'report-wip': WorkToReport
    /** It goes with the title of its script: a server that has lost that can't say what it is. */
    'script-to-report-read': WorkToReport & { value?: unknown }
    'wip-reported': { topic: Topic; dropped: number; isLost?: boolean; job?: Id; response?: RecoveryAnswer }
    'wip-report-failed': { topic: Topic; job?: Id } & Refused
  }
}

const isLostHistory = (error: unknown) => (error as RequestError | undefined)?.code === ('outdated' satisfies ErrorCode)

const droppedOps = ({ syncSession }: FoundWork | StoredWork) =>
  countOps(syncSession?.inFlight?.ops) + countOps(syncSession?.pending)

/**
 * The session's own operations and the server's don't go together any more. Everything is kept, here and on the
 * server; once it is stored there, the document opens anew. A server whose data went back to an older copy lacks also
 * what it had confirmed: then this page may be the last to have it.
 */
export function fork({ db, newId, now }: EventContext, kind: string, error: unknown): EffectsMap {
  const { topic, syncSession, ui } = db
  if (ui.forked) return {}
  const work = workToStore(db, newId(), 'forked', now)
  const reportError = { kind, error, data: { topic, baseId: syncSession?.baseId, inFlight: syncSession?.inFlight?.id } }
  if (!work) return { reportError }
  return {
    dbUpdates: [set(['ui', 'forked'], true), set(['ui', 'lostHistory'], isLostHistory(error))],
    reportError,
    localDb: canStoreWork(db) ? [{ query: ['db/init-wip', work] }] : undefined,
    channelMessages: [
      {
        command: ['fork-request', { topic, syncSession: work.syncSession, draft: work.draft }],
        onSuccess: event('fork-stored', { topic }),
        onFailure: event('fork-refused', { topic, work }),
      },
    ],
  }
}

/** The unsent work is being handed over as it stands, and a notice covers the document. */
export const keepForked: EditRule = ({ db }) => (db.ui.forked ? {} : undefined)

export const events = defineEvents({
  'fork-stored': ({ db }, { topic, response }) => {
    const { syncSession } = db
    if (!sameTopic(topic, db.topic) || !db.ui.forked || !syncSession) return undefined
    const dropped = countOps(syncSession.inFlight?.ops) + countOps(syncSession.pending)
    return {
      dispatchAfter: [event('reset-local-changes', { draftId: topic[1]!, dropped, reference: response?.reference })],
    }
  },
  'fork-refused': ({ db }, { topic, work, error }) => {
    if (!sameTopic(topic, db.topic) || !db.ui.forked) return undefined
    // Someone who may no longer write to the document can still have the work put aside.
    return whenAgain(error) === 'connected'
      ? { dispatchAfter: [event('sync-shutdown', { kind: 'fork--no-answer' })] }
      : { dispatchAfter: [event('report-wip', { topic, work })] }
  },
  'report-wip': ({ db }, asked) => {
    const { scriptId = '' } = asked.work.draft ?? {}
    const read = event('script-to-report-read', { ...asked, value: db.scripts?.[scriptId] })
    const path = remoteQuery('scripts', scriptId).cachePath
    return db.scripts?.[scriptId] || !scriptId
      ? { dispatchAfter: [read] }
      : { localDb: [{ query: ['db/read-cache', { path }], onSuccess: read, onFailure: read }] }
  },
  'script-to-report-read': ({ db }, { topic, work, isLost, job, value }) => {
    const { syncSession, draft, writes } = work
    const unreadable = 'unreadable' in work ? work.unreadable : undefined
    const title = db.draftInfo?.[topic[1]!]?.name || (value as Partial<Script> | undefined)?.title
    return {
      webRequest: {
        method: 'POST',
        path: '/wips',
        params: {
          accountId: db.currentAccount?.id,
          reason: 'recovery',
          wips: [{ topic, syncSession, draft: unreadable ?? draft, writes, title }],
        },
        onSuccess: event('wip-reported', { topic, dropped: droppedOps(work), isLost, job }),
        onFailure: event('wip-report-failed', { topic, job }),
      },
    }
  },
  'wip-reported': (_context, { topic, dropped, isLost, job, response }) => ({
    dispatchAfter: [
      event('reset-local-changes', {
        draftId: topic[1]!,
        dropped,
        isLost,
        job,
        reference: response?.references[keyText(topic)],
      }),
    ],
  }),
})

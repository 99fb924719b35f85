import {
  type AppDb,
  type AppEvent,
  anyPlace,
  defineEvents,
  event,
  type System,
  set,
  type TopicEffects,
} from '#page/core'
import {
  canLeaveWork,
  canStoreWork,
  isOfWriter,
  type LocalDbRequest,
  localWork,
  sameTopic,
  syncClean,
  workToStore,
  writtenHere,
} from '#page/sync'
import type { DraftRecord } from './types'

/** The open draft as it may stand in for the server's at the next opening; nothing while anything is unsent. */
function draftCacheEntry(db: AppDb): DraftRecord | undefined {
  const { topic, document, syncSession, ui } = db
  const draft = db.drafts?.[topic[1] ?? ''] as DraftRecord | undefined
  const complete = topic[0] === 'drafts' && ui.loading === 'done' && !localWork(db).unconfirmed && syncClean(db)
  if (!complete || !draft || !document || syncSession?.baseId === undefined) return undefined
  return { ...draft, document, complete: true, fresh: true, versionId: syncSession.baseId }
}

/** The copy that an opening finds, and beside it its version, which the desk reads without the whole document. */
export function storeOffline(draft: DraftRecord, onFailure?: AppEvent): LocalDbRequest {
  const { id: draftId, versionId } = draft
  return {
    query: [
      'db/set-cache',
      {
        entries: [
          [['drafts', draftId], draft],
          [['offlineDrafts', draftId], versionId],
        ],
      },
    ],
    onSuccess: event('offline-draft-stored', { draftId, versionId }),
    ...(onFailure && { onFailure }),
  }
}

/**
 * What puts all on the disk that another window needs to go on: a few steps behind the record that lies there, or nothing
 * where the server has every word. Nothing is returned where only a new record is certain to hold all of it.
 */
function lastSteps(db: AppDb): AppEvent[] | undefined {
  const { topic, ui, env } = db
  const { unconfirmed, writeToken } = localWork(db)
  if (ui.loading !== 'done' || unconfirmed || writeToken || !canStoreWork(db)) return undefined
  if (ui.recordSteps === undefined) return env.connected && syncClean(db) ? [] : undefined
  return [syncClean(db) ? event('store-progress') : event('write-wip', { topic, reason: 'on-exit' })]
}

/** Whatever the server may not have goes to the disk first; a draft that is settled leaves a copy for a quick return. */
export const leaveDraft: TopicEffects = (context, next, { handsOver }) => {
  const { db, now, newId, translate } = context
  const { topic } = db
  const channelMessages = db.env.connected
    ? [{ command: ['leave-topic', { topic }] as const, onFailure: event('noop') }]
    : []
  const left = [set(['document'], undefined), set(['syncSession'], undefined)]
  const steps = handsOver ? lastSteps(db) : undefined
  if (steps) return { dispatchBefore: steps, channelMessages, yieldTopic: { name: topic[1]! }, dbUpdates: left }
  const entry = draftCacheEntry(db)
  const unsent = !syncClean(db) || localWork(db).unconfirmed === true
  const work = unsent && canLeaveWork(db) ? workToStore(db, newId(), 'on-exit', now) : undefined
  const isRecordSpent = !unsent && db.syncSession !== undefined && db.ui.recordSteps !== undefined
  const text = translate('drafts.exit-write-failed', 'Could not write to disk on exit.')
  const warning = event('add-toast', { kind: 'warn', text })
  return {
    channelMessages,
    localDb: [
      ...(work
        ? [{ query: ['db/init-wip', work] as const, onSuccess: event('look-through-disk'), onFailure: warning }]
        : []),
      ...(entry ? [storeOffline(entry)] : []),
      ...(entry && isOfWriter(db)
        ? [{ query: ['db/set-cache', { entries: [writtenHere(entry.id, entry.versionId)] }] as const }]
        : []),
      ...(isRecordSpent ? [{ query: ['db/reset-wip', { topic }] as const }] : []),
    ],
    dispatch: unsent && !work ? [warning] : [],
    yieldTopic: sameTopic(next, topic) ? undefined : { name: topic[1]! },
    dbUpdates: [...(entry ? [set(anyPlace(topic), entry)] : []), ...left],
  }
}

/** Fields show a letter before they send it. Whatever takes the document away must find it there. */
export function bringLastWords(system: System, [name]: AppEvent): void {
  const { fields } = system.components
  if ((name !== 'switch-topic' && name !== 'crash') || !fields) return
  fields.flush()
  system.bringForward(fields.typedEdits)
}

/** The copy for the next opening may wait until the page is at rest. */
export const cachePause = 5_000
const restingTime = 2_000

export const events = defineEvents({
  'cache-draft-offline': ({ db, now }, { topic }) => {
    if (!sameTopic(topic, db.topic) || db.ui.recordSteps !== undefined) return undefined
    const entry = draftCacheEntry(db)
    // Nobody who is writing should notice.
    if (!entry || now - (db.syncSession?.lastAckAt ?? 0) < restingTime)
      return { dispatch: [{ event: event('cache-draft-offline', { topic }), delayMs: cachePause }] }
    return db.ui.readOnly ? { localDb: [storeOffline(entry)] } : { dispatchAfter: [event('keep-record', { topic })] }
  },
})

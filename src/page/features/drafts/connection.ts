/*
 * Decides what an open draft does when the connection goes or comes back, and when its document is
 * archived. Going offline marks the spell with a token, starts the clock for a warning and has
 * loaded work written to disk; coming online loads, reopens or rejoins the draft, depending on its
 * state. The handlers below pick up the events that this sets off. An archived document is left
 * only when nothing is unsent or the unsent work has been stored.
 */
import type { Id } from '#domain/ids'
import { type AppEvent, defineEvents, event, mergeEffects, type NoParams, set } from '#page/core'
import { type ConnectionEffects, canStoreWork, sameTopic, syncClean, workToStore } from '#page/sync'
import type { Topic } from '#protocol'

declare module '#page/core' {
  interface Events {
    /** The disk may hold what no window brings to the server. */
    'look-through-disk': NoParams
    /** A browser page has been offline for long. */
    'offline-limit': { token?: Id; force?: boolean }
    'document-archived': { topic: Topic; reason: 'archived' | 'restoring' | 'deleted' }
    /** What was unsent is safe. */
    'archived-after-save': { topic: Topic; notice: AppEvent }
  }
}

const offlineLimit = 300_000
/** First come the drafts that windows show. */
const untilLeftWork = 2_000
/**
 * Both waits start at the same moment, so the list comes 3 seconds after the sending starts,
 * whether or not that has finished.
 */
const untilLostDrafts = 5_000
/**
 * Session mode saves nothing while offline, so the warning can't wait as long as it does
 * elsewhere.
 */
const sessionOfflineLimit = 10_000

/** A draft that is being loaded asks for itself; one that is on screen goes on where the server left it. */
export const draftOnline: ConnectionEffects = ({ db: { topic, ui } }) => {
  if (ui.loading === 'draft-load') return { dispatchAfter: [event('request-draft', { topic })] }
  // The server can take it now, and then the draft opens with everything.
  if (ui.draftLoad?.unreadableWork) return { dispatch: [event('switch-topic', { topic, force: true })] }
  // In any other loading state there is nothing on screen to go on with, so no effect follows.
  return ui.loading === 'done' ? { dispatchAfter: [event('rejoin-topic')] } : {}
}

/** From now on what is typed goes to the disk, until the server has it. */
export const draftOffline: ConnectionEffects = (context) => {
  const { db, newId } = context
  const { ui } = db
  // Each offline spell gets its own token, and a warning counts only if it carries the current
  // one. With the limit of 300 seconds: offline at 0 with token A, back online, offline again at
  // 200 with token B. A's event at 300 no longer matches and is dropped; B's at 500 is the one
  // that warns.
  const token = newId()
  // A draft that was on screen before counts as well, even if its loading state is no longer
  // 'done'.
  const loaded = ui.loading === 'done' || ui.wasLoaded
  const delayMs = db.env.sessionOnly ? sessionOfflineLimit : offlineLimit
  return mergeEffects(
    {
      dbUpdates: [set(['ui', 'offlineToken'], token), set(['ui', 'requestId'], undefined)],
      dispatch: [{ event: event('offline-limit', { token }), delayMs }],
    },
    loaded && !ui.localWork?.unconfirmed
      ? { dispatchAfter: [event('write-wip', { topic: db.topic, reason: 'went-offline' })] }
      : undefined,
  )
}

export const events = defineEvents({
  'look-through-disk': ({ db }) =>
    db.env.connected
      ? {
          dispatch: [
            { event: event('send-left-work'), delayMs: untilLeftWork },
            { event: event('list-written-drafts'), delayMs: untilLostDrafts },
          ],
        }
      : undefined,
  'offline-limit': (context, { token, force }) => {
    const { db, translate } = context
    const { ui, env } = db
    // Force replaces only the token; the conditions on the next line hold for a forced warning
    // too.
    const due = force || token === ui.offlineToken
    // The writer may be online again by now, may be about to sign in again, or may already face a
    // sync error that covers the document. The native app is never warned, since it is meant for
    // long offline work.
    if (!due || env.connected || db.sessionState.reauthPending || ui.syncError?.shown || env.native) return undefined
    // Here the only button leads to the desk, as staying in the draft would mean typing words that
    // are not saved.
    if (env.sessionOnly)
      return {
        dispatch: [
          event('open-prompt', {
            severity: 'warn',
            message: translate('sync.no-offline', 'No offline support'),
            info: translate(
              'sync.no-offline-session',
              'You are in session mode, so we cannot save your data while offline. Continuing without internet connectivity will lead to data loss.',
            ),
            okLabel: translate('sync.back-to-desk', 'Back to desk'),
            okEvent: event('switch-topic', { topic: ['desk'] }),
            noCancel: true,
            untilOnline: true,
          }),
        ],
      }
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('sync.offline-limit', 'Browser offline limit'),
          info: [
            translate(
              'sync.offline-limit-why',
              'You have been offline for more than 10 minutes. Please use the app for extended offline work – the browser app is for online work only.',
            ),
            translate(
              'sync.offline-limit-risk',
              'We cannot guarantee data security – or offer support - if you continue working from the browser while offline. Please go online to sync regularly.',
            ),
          ],
          noCancel: true,
          untilOnline: true,
        }),
      ],
    }
  },
  'document-archived': ({ db, now, newId, translate }, { topic, reason }) => {
    // A notice about another document is ignored, and so is a repeated one, because the first has
    // already set the archived flag.
    if (!sameTopic(topic, db.topic) || db.ui.archived) return undefined
    // What is unsent can't wait for a document that won't come back: the server refuses it, and keeps it.
    if (reason === 'deleted') return { dispatchAfter: [event('rejoin-topic')] }
    const text =
      reason === 'restoring'
        ? translate(
            'drafts.restoring',
            'This document is being restored. Please open it again once restoration finishes.',
          )
        : translate('drafts.archived', 'This document is archived. Restore it from the desk before opening it.')
    const notice: AppEvent = event('add-toast', { kind: 'warn', text })
    // These apply on each way out below, so the page counts as no longer joined even when the work
    // can't be stored and the document stays open.
    const dbUpdates = [set(['ui', 'joined'], false), set(['ui', 'archived'], true)]
    if (syncClean(db)) return { dbUpdates, dispatchAfter: [event('archived-after-save', { topic, notice })] }
    const unsaved = translate(
      'drafts.archived-unsaved',
      'This document requires restoration, but your pending changes could not be saved locally. Keep this document open and export a copy before leaving.',
    )
    const warning: AppEvent = event('add-toast', { kind: 'error', text: unsaved })
    const work = canStoreWork(db) ? workToStore(db, newId(), 'document-archived', now) : undefined
    // Without stored work the screen may hold the last copy of the changes. So the draft is not
    // left, and the warning asks the writer to export it.
    if (!work) return { dbUpdates, dispatch: [notice, warning] }
    // The draft is left only after the disk has confirmed the write; a failed write shows the
    // warning and keeps the document open. The writer may go elsewhere in the meantime, which is
    // why 'archived-after-save' compares the topic once more.
    return {
      dbUpdates,
      localDb: [
        {
          query: ['db/init-wip', work],
          onSuccess: event('archived-after-save', { topic, notice }),
          onFailure: warning,
        },
      ],
    }
  },
  'archived-after-save': ({ db }, { topic, notice }) =>
    sameTopic(topic, db.topic) ? { dispatch: [event('switch-topic', { topic: ['desk'] }), notice] } : undefined,
})

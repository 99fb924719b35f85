import {
  type AppDb,
  type AppEvent,
  defineEffects,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  set,
} from '#page/core'
import { localWork, syncSettled } from '#page/sync'
import { documentBackup } from './backups'

/** The disk may hang; a window that never closes would be killed, and lose more. */
const longestWait = 9000

/** One can write in it while the last things about the script are still on their way. */
const hasOpenDraft = ({ topic, document }: AppDb) => topic[0] === 'drafts' && document !== undefined

/** The program lets the window go once it has the document as well. */
const handOver = (context: EventContext): EffectsMap => ({
  dbUpdates: [set(['ui', 'quitToken'], undefined)],
  nativeBridge: [
    hasOpenDraft(context.db) ? ['backup-document', { ...documentBackup(context), closeAfter: true }] : ['quit-now', {}],
  ],
})

/** The next start finds every word, whether the server has it by then or not, and opens the draft without a network. */
function storeDraft(db: AppDb): AppEvent {
  const { topic, ui } = db
  if (!syncSettled(db) || localWork(db).unconfirmed) return event('write-wip', { topic, reason: 'on-exit' })
  return ui.recordSteps === undefined ? event('keep-record', { topic, isFarewell: true }) : event('store-progress')
}

export const events = defineEvents({
  'quit-request': (context) => {
    const { db, newId } = context
    if (!hasOpenDraft(db)) return handOver(context)
    const token = newId()
    return {
      dispatchBefore: [storeDraft(db)],
      dbUpdates: [set(['ui', 'quitToken'], token)],
      dispatch: [{ event: event('finish-quit', { token }), delayMs: longestWait }],
      dispatchAfter: [event('await-disk', { token })],
    }
  },
  'await-disk': (_context, { token }) => ({ whenStored: event('finish-quit', { token }) }),
  'finish-quit': (context, { token }) => (context.db.ui.quitToken === token ? handOver(context) : undefined),
})

export const effects = defineEffects({
  whenStored: ({ components, dispatch }, event) => void components.localDb.idle().then(() => dispatch(event)),
})

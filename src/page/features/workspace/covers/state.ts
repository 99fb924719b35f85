import { at, defineEvents, defineSubscriptions, event, set, type Topic } from '#page/core'
import { localWork, syncClean, workToStore } from '#page/sync'

const desk: Topic = ['desk']

/** A disk that doesn't answer keeps nobody here. */
const longestWrite = 5_000

export const events = defineEvents({
  'leave-for-desk': ({ db, newId, now }) => {
    const unsent = !syncClean(db) || localWork(db).unconfirmed === true
    const work = unsent && !db.env.sessionOnly ? workToStore(db, newId(), 'left-after-error', now) : undefined
    // Without a line a reload would end at the browser's own error page.
    if (!db.env.connected)
      return {
        localDb: work && [
          { query: ['db/init-wip', work], onSuccess: event('left-for-desk'), onFailure: event('left-for-desk') },
        ],
        dispatch: [{ event: event('left-for-desk'), delayMs: work ? longestWrite : 0 }],
      }
    return {
      // A reload alone would open the same failing document again.
      storage: { current: { 'last-topic': desk } },
      navigate: { path: '/desk', topic: desk, replace: true },
      localDb: work && [
        { query: ['db/init-wip', work], onSuccess: event('reload-app'), onFailure: event('reload-app') },
      ],
      dispatch: [{ event: event('reload-app'), delayMs: work ? longestWrite : 0 }],
    }
  },
  'left-for-desk': ({ db }) =>
    db.ui.syncError && {
      // There is nothing left that leaving could store.
      dbUpdates: [set(['syncSession'], undefined), set(['ui', 'localWork'], undefined)],
      dispatchAfter: [event('switch-topic', { topic: desk })],
    },
})

export const subscriptions = defineSubscriptions({
  'report-status': () => at('ui', 'reportStatus'),
  'nowhere-to-save?': () => (subscribe) =>
    subscribe('topic')[0] === 'drafts' && !subscribe('disk-usable?') && !subscribe('online?'),
})

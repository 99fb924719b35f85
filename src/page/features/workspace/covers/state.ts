import { defineEvents, defineSubscriptions, type Topic } from '#page/core'
import { localWork, syncClean, workToStore } from '#page/sync'

const desk: Topic = ['desk']

/** A disk that doesn't answer keeps nobody here. */
const longestWrite = 5_000

export const events = defineEvents({
  'leave-for-desk': ({ db, newId, now }) => {
    const unsent = !syncClean(db) || localWork(db).unconfirmed === true
    const mayStore = db.env.storedValues?.['use-session-storage'] !== true
    const work = unsent && mayStore ? workToStore(db, newId(), 'left-after-error', now) : undefined
    return {
      // A reload alone would open the same failing document again.
      storage: { current: { 'last-topic': desk } },
      navigate: { path: '/desk', topic: desk, replace: true },
      localDb: work && [{ query: ['db/init-wip', work], onSuccess: ['reload-app'], onFailure: ['reload-app'] }],
      dispatch: [{ event: ['reload-app'], delayMs: work ? longestWrite : 0 }],
    }
  },
})

export const subscriptions = defineSubscriptions({
  'report-status': () => ['ui', 'reportStatus'],
  'nowhere-to-save?': () => (subscribe) => {
    const { connected, localDb } = subscribe('env')
    return subscribe('topic')[0] === 'drafts' && localDb?.up === false && !connected
  },
})

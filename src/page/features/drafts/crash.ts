import { defineEvents, type NoParams } from '#page/core'
import { canStoreWork, localWork, syncClean, workToStore } from '#page/sync'

declare module '#page/core' {
  interface Events {
    'draft-crashed': NoParams
  }
}

const cameFromOutside = (details: unknown) =>
  String((details as { kind?: string } | undefined)?.kind).endsWith('--remote')

export const events = defineEvents({
  /**
   * The page can't go on with the open draft. Its unsent work is safe before anything is cleared; the next start opens
   * the desk, so that a draft which can't be shown doesn't keep the writer from the others.
   */
  'draft-crashed': ({ db, now, newId }) => {
    const { topic, document, fatalError } = db
    if (topic[0] !== 'drafts' || !document || !fatalError) return undefined
    const unsent = !syncClean(db) || localWork(db).unconfirmed
    const work = unsent ? workToStore(db, newId(), 'crash', now) : undefined
    // What came from the server and can't be applied isn't cured by opening the same copy again.
    const stale = cameFromOutside(fatalError.details)
    return {
      localDb: [
        ...(work && canStoreWork(db) ? [{ query: ['db/init-wip', work] as const }] : []),
        ...(stale ? [{ query: ['db/set-cache', { entries: [[topic, undefined]] }] as const }] : []),
      ],
      dbUpdates: stale ? [{ path: ['drafts'], dissoc: topic[1]! }] : [],
      dispatchAfter: [['switch-topic', { topic: ['desk'] }]],
    }
  },
})

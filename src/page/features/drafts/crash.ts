import { defineEvents, dissoc, event, type NoParams, set } from '#page/core'
import { canLeaveWork, localWork, syncClean, workToStore } from '#page/sync'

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
    const stored = work !== undefined && canLeaveWork(db)
    // What came from the server and can't be applied isn't cured by opening the same copy again.
    const broken = cameFromOutside(fatalError.details)
    return {
      localDb: [
        ...(stored ? [{ query: ['db/init-wip', work] as const }] : []),
        ...(broken ? [{ query: ['db/set-cache', { entries: [[topic, undefined]] }] as const }] : []),
      ],
      dbUpdates: [
        // Leaving has nothing to store any more.
        ...(stored ? [set(['syncSession'], undefined), set(['ui', 'localWork'], undefined)] : []),
        ...(broken ? [dissoc(['drafts'], topic[1]!)] : []),
      ],
      dispatchAfter: [
        event('switch-topic', { topic: ['desk'] }),
        ...(broken && work ? [event('report-wip', { topic, work })] : []),
      ],
    }
  },
})

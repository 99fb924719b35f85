import { type AppEvent, defineEvents, event, type NoParams, set, type Topic } from '#page/core'
import type { FoundWork } from './local-db'
import { localWork, sameTopic, syncClean } from './session'
import { holdsWork } from './work-store'

declare module '#page/core' {
  interface Events {
    'open-local-db': NoParams
    'db-opened': NoParams
    'disk-looked-through': { topic: Topic; value?: FoundWork }
    'db-down': { message: string; kind?: string }
  }
}

const reopenPause = 10_000
const reopenings = 3

export const events = defineEvents({
  'open-local-db': ({ db }) => ({
    dbUpdates: [set(['env', 'localDb', 'attempt'], (db.env.localDb?.attempt ?? 0) + 1)],
    localDbOpen: true,
  }),
  'db-opened': ({ db }) => {
    const { topic, ui, env } = db
    const { unconfirmed } = localWork(db)
    const diskWorksAgain = ui.syncError?.diskError
    const dbUpdates = [set(['env', 'localDb'], { up: true })]
    if (ui.diskTaken)
      return {
        dbUpdates,
        localDb: [{ query: ['db/read-wip', { topic }], onSuccess: event('disk-looked-through', { topic }) }],
      }
    // The line holds and the disk takes no new record: without the old one, no restart can send its words again.
    if (diskWorksAgain && unconfirmed && env.connected)
      return {
        dbUpdates,
        localDb: [
          {
            query: ['db/reset-wip', { topic }],
            onSuccess: event('end-local-work', { topic, rejoin: true, recordGone: true }),
          },
        ],
      }
    return {
      dbUpdates,
      // Whoever went on at once after signing in may have left the page before it had forgotten the session before.
      localDb: env.sessionOnly ? [{ query: ['db/clear', { keepWip: true }] }] : undefined,
      // What was typed while the database was away is missing in it.
      dispatchAfter:
        unconfirmed || diskWorksAgain
          ? [event('write-wip', { topic, reason: 'db-opened', diskWorksAgain })]
          : undefined,
    }
  },
  'disk-looked-through': ({ db }, { topic, value }) =>
    sameTopic(topic, db.topic) && !(value && holdsWork(value))
      ? { dbUpdates: [set(['ui', 'diskTaken'], false)] }
      : undefined,
  'db-down': ({ db, translate }, { message, kind }) => {
    const { attempt = 1 } = db.env.localDb ?? {}
    const closing = message.includes('The database connection is closing.')
    const shown = db.ui.syncError?.shown
    const paused = closing && db.env.background && !db.env.native
    const warning: AppEvent = event('add-toast', {
      kind: 'warn',
      heading: translate('sync.no-disk', 'No offline support'),
      text: translate('sync.no-disk-text', 'The app cannot access your disk, so we cannot offer offline support.'),
    })
    const stuck = attempt >= reopenings && localWork(db).unconfirmed && !syncClean(db)
    return {
      dbUpdates: [set(['env', 'localDb'], { up: false, closing, attempt }), set(['ui', 'recordSteps'], undefined)],
      reportError: shown ? undefined : { kind: 'db--down', data: { message, kind }, level: 'warning' },
      dispatch: [
        ...(attempt < reopenings ? [{ event: event('open-local-db'), delayMs: reopenPause * attempt }] : []),
        ...(attempt === 1 && !shown && db.currentAccount && !paused ? [warning] : []),
        ...(stuck ? [event('sync-shutdown', { diskError: true, kind: 'db--down' })] : []),
      ],
    }
  },
})

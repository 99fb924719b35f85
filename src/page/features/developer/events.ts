import { set } from '#domain/operations'
import { defineEvents, type NoParams, reportable } from '#page/core'
import { localWork, syncSettled } from '#page/sync'

declare module '#page/core' {
  interface Events {
    'download-state': NoParams
    /** Says whether the worker's copy of the script is as long as the page's. */
    'compare-analyzer': { asked?: boolean }
    /** Sends what the server can't accept, to see the conflict being put aside. */
    'sync-recovery-test': NoParams
    'send-many-ops': { count: number }
    'throw-in-handler': { remote?: boolean }
    'crash-analyzer': NoParams
  }
}

export const events = defineEvents({
  'download-state': ({ db }) => ({
    saveFile: {
      name: `velmora-state-${db.topic.join('-')}.json`,
      type: 'application/json',
      content: JSON.stringify(reportable(db), (_key, value) => (value instanceof Set ? [...value] : value), 2),
    },
  }),
  'compare-analyzer': ({ db }, { asked }) => {
    if (!asked)
      return {
        dispatchAfter: [['push-layout', {}]],
        dispatch: [{ event: ['compare-analyzer', { asked: true }], delayMs: 1000 }],
      }
    const { analysis, workerLayout } = db.ui
    const isSame = analysis?.totals.textLength === workerLayout?.totals.textLength
    const pages = `${(workerLayout?.lastPage ?? -1) + 1} pages there, ${(analysis?.lastPage ?? -1) + 1} here`
    return {
      dispatch: [
        [
          'add-toast',
          { kind: isSame ? 'success' : 'error', duration: 5000, text: isSame ? pages : `Not the same: ${pages}` },
        ],
      ],
    }
  },
  'sync-recovery-test': ({ db, newId }) => {
    const { topic, env, ui, syncSession } = db
    const { unconfirmed, writeToken } = localWork(db)
    const isReady =
      topic[0] === 'drafts' && !ui.readOnly && env.connected && ui.joined && syncSession?.baseId !== undefined
    if (!isReady || !syncSettled(db) || unconfirmed || writeToken) {
      const text = 'Open a writable draft and wait for it to finish syncing before testing recovery.'
      return { dispatch: [['add-toast', { kind: 'warn', text }]] }
    }
    const textOps = [{ pos: 0, delete: 'sync recovery test' }]
    return {
      dbUpdates: [
        set(['ui', 'joined'], false),
        set(['syncSession', 'pending'], [[['change-content', { id: newId(), textOps }]]]),
      ],
      dispatchAfter: [['rejoin-topic']],
    }
  },
  'send-many-ops': ({ db }, { count }) => {
    const id = db.document?.order[0]
    const textOps = [{ pos: 0, insert: 'x' }]
    return id
      ? { docOps: Array.from({ length: count }, () => ['change-content', { id, textOps }] as const) }
      : undefined
  },
  'throw-in-handler': () => {
    throw new Error('Thrown on purpose')
  },
  'crash-analyzer': () => ({
    workerMessages: [
      ['local-ops', { ops: [['change-content', { id: 'nobody', textOps: [{ pos: 9, delete: 'x' }] }]] }],
    ],
  }),
})

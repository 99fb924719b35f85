import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type AppDb, anyPlace, defineEvents, defineSubscriptions, dissoc, event, type Subscribe, set } from '#page/core'
import { type Changes, type DraftSettings, remoteQuery } from '#protocol'

type Change = Changes[number]

declare module '#page/core' {
  interface AppDb {
    /** Draft → path → what the server hasn't been told yet. It outlives the draft's screen. */
    unsavedDraftSettings?: Readonly<Record<Id, Readonly<Record<string, Change>>>>
  }
  interface Subscriptions {
    /** Of the open draft. */
    'draft-settings': () => DraftSettings
  }
  interface Events {
    /** Shows at once, and is saved soon after. Without a value a setting is removed. */
    'change-draft-settings': { draftId?: Id; changes: readonly Change[] }
    /** What has been changed since stays. */
    'exchange-draft-settings': { from: DraftSettings; to: DraftSettings }
    'save-draft-settings': { draftId: Id }
  }
}

/** Several letters are saved together. */
const pause = 300

const noSettings: DraftSettings = {}

const show = (db: AppDb, draftId: Id, changes: readonly Change[]): PathOp[] =>
  db.draftInfo?.[draftId]
    ? changes.map(([path, value]) => set(anyPlace(['draftInfo', draftId, 'settings', ...path]), value))
    : []

/** Pages that set up the open document. */
export const canSetUp = (subscribe: Subscribe): boolean =>
  subscribe('topic')[0] === 'drafts' && subscribe('draft-ready?') && subscribe('can-edit-topic?')

export const events = defineEvents({
  'change-draft-settings': ({ db, read }, { draftId = read('current-draft-id'), changes }) =>
    draftId === undefined
      ? undefined
      : {
          dbUpdates: [
            ...show(db, draftId, changes),
            ...changes.map(([path, value, read]) => {
              const key = keyText(path)
              const before = db.unsavedDraftSettings?.[draftId]?.[key]
              return set(['unsavedDraftSettings', draftId, key], [path, value, before ? before[2] : read])
            }),
          ],
          dispatch: [{ event: event('save-draft-settings', { draftId }), delayMs: pause, saves: true }],
        },
  'exchange-draft-settings': ({ read }, { from, to }) => {
    const now = read('draft-settings')
    const names = [...new Set([...Object.keys(from), ...Object.keys(to)])] as (keyof DraftSettings)[]
    const changes = names.flatMap((name): Change[] => (equal(now[name], from[name]) ? [[[name], to[name]]] : []))
    return { dispatch: [event('change-draft-settings', { changes })] }
  },
  'save-draft-settings': ({ db, translate }, { draftId }) => {
    const changes = Object.values(db.unsavedDraftSettings?.[draftId] ?? {})
    if (changes.length === 0) return undefined
    return {
      dbUpdates: [
        // An answer to what was saved before may have come over them.
        ...show(db, draftId, changes),
        dissoc(['unsavedDraftSettings'], draftId),
      ],
      backendRequests: [
        {
          request: ['update-draft-settings', { draftId, changes }],
          onFailure: event('remote-query-fetch', { ...remoteQuery('draft-info', draftId), force: true }),
          errorNotice: { text: translate('settings.not-saved', 'The settings could not be saved. Please try again.') },
        },
      ],
    }
  },
})

export const subscriptions = defineSubscriptions({
  'draft-settings': () => (subscribe) => {
    const id = subscribe('current-draft-id')
    return (id !== undefined && subscribe('draft-info', id)?.settings) || noSettings
  },
})

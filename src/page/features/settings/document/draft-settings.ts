/*
 * Keeps the settings of the open draft and passes changes on to the backend. A change is shown in
 * the local database together with the request that saves it; should that fail, the draft's info
 * is fetched again. Exchanging one set of settings for another is reduced to such a change.
 */
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { type AppDb, anyPlace, defineEvents, defineSubscriptions, event, type Subscribe, set } from '#page/core'
import { type Changes, type DraftSettings, remoteQuery } from '#protocol'

type Change = Changes[number]

declare module '#page/core' {
  interface Subscriptions {
    /** Of the open draft. */
    'draft-settings': () => DraftSettings
  }
  interface Events {
    /** Without a value a setting is removed. */
    'change-draft-settings': { draftId?: Id; changes: readonly Change[] }
    /** What has been changed since stays. */
    'exchange-draft-settings': { from: DraftSettings; to: DraftSettings }
  }
}

/**
 * One shared object, so that the subscription returns the same reference each time there are no
 * settings.
 */
const noSettings: DraftSettings = {}

/**
 * A draft whose info isn't loaded gets no local update; its request is still sent.
 */
const show = (db: AppDb, draftId: Id, changes: readonly Change[]): PathOp[] =>
  db.draftInfo?.[draftId]
    ? changes.map(([path, value]) => set(anyPlace(['draftInfo', draftId, 'settings', ...path]), value))
    : []

/** Pages that set up the open document. */
export const canSetUp = (subscribe: Subscribe): boolean =>
  subscribe('topic')[0] === 'drafts' && subscribe('draft-ready?') && subscribe('can-edit-topic?')

export const events = defineEvents({
  'change-draft-settings': ({ db, read, translate }, { draftId = read('current-draft-id'), changes }) => {
    // An empty list stops here, so callers such as the exchange below needn't check for it.
    if (draftId === undefined || changes.length === 0) return undefined
    return {
      dbUpdates: show(db, draftId, changes),
      backendRequests: [
        {
          request: ['update-draft-settings', { draftId, changes }],
          onFailure: event('remote-query-fetch', { ...remoteQuery('draft-info', draftId), force: true }),
          errorNotice: { text: translate('settings.not-saved', 'The settings could not be saved. Please try again.') },
        },
      ],
    }
  },
  'exchange-draft-settings': ({ read }, { from, to }) => {
    const now = read('draft-settings')
    // Names from both sides, so that a setting missing in `to` is covered as well; it is removed.
    const names = [...new Set([...Object.keys(from), ...Object.keys(to)])] as (keyof DraftSettings)[]
    // A setting is exchanged only while it still equals `from`. From {a: 1, b: 2} to {a: 3}, with
    // {a: 1, b: 5} now in force, a becomes 3 and b stays 5; had b still been 2, it would be
    // removed.
    const changes = names.flatMap((name): Change[] => (equal(now[name], from[name]) ? [[[name], to[name]]] : []))
    return { dispatch: [event('change-draft-settings', { changes })] }
  },
})

export const subscriptions = defineSubscriptions({
  'draft-settings': () => (subscribe) => {
    const id = subscribe('current-draft-id')
    return (id !== undefined && subscribe('draft-info', id)?.settings) || noSettings
  },
})

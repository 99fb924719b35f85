/*
 * Brings a draft and what it needs to the disk without showing it. The record is queried first,
 * and each success comes back to the same handler, which asks for one missing resource at a time
 * until none is left. Only then does the record go to the store and, through `storeOffline`, to
 * the disk. Stored versions are kept in `offlineDrafts`, from which the subscriptions read.
 */
import type { Id } from '#domain/ids'
import { type AppEvent, at, defineEvents, defineSubscriptions, event, set } from '#page/core'
import type { Refused } from '#page/sync'
import { remoteQuery, type Version } from '#protocol'
import { missingResources, remoteResource } from './installing'
import { storeOffline } from './leaving'
import type { DraftRecord, DraftResource } from './types'

declare module '#page/core' {
  interface AppDb {
    /** Which version of a draft this machine can open without a network. */
    offlineDrafts?: Readonly<Record<Id, Version>>
  }
  interface Subscriptions {
    'offline-drafts': () => AppDb['offlineDrafts']
    'offline-draft': (draftId: Id) => { versionId?: Version; loading: boolean }
  }
  interface Events {
    /** Brings the server's present version to this machine without opening it. */
    'fetch-offline-draft': { draftId: Id }
    /** `asked`: what the server was asked for beside the document. */
    'offline-draft-fetched': { draftId: Id; asked: readonly DraftResource[] }
    'offline-draft-failed': Refused
    'offline-draft-stored': { draftId: Id; versionId: Version }
  }
}

/**
 * It carries no `told`, so wherever it is dispatched as it stands, its handler shows the toast.
 */
const failed: AppEvent = event('offline-draft-failed', {})

export const events = defineEvents({
  'fetch-offline-draft': (_context, { draftId }) => ({
    remoteFetches: [
      {
        ...remoteQuery('drafts', draftId),
        force: true,
        // It is stored once all is there that it can't be shown without.
        noOfflineCache: true,
        onSuccess: event('offline-draft-fetched', { draftId, asked: [] }),
        onFailure: failed,
      },
    ],
  }),
  'offline-draft-fetched': ({ db }, { draftId, asked }) => {
    const draft = db.drafts?.[draftId] as DraftRecord | undefined
    if (!draft?.document) return { dispatch: [failed] }
    const [resource] = missingResources(db, draft)
    if (resource === undefined) {
      // `acceptable` in opening.ts turns down a record without `fresh`, so a copy stored without
      // the mark would not open.
      const record = { ...draft, fresh: true } as const
      return { dbUpdates: [set(['drafts', draftId], record)], localDb: [storeOffline(record, failed)] }
    }
    // A resource that is still missing after a successful answer would be asked for without end.
    // With `asked` at ['a'] and 'a' still the first one missing, the download fails instead.
    if (asked.includes(resource)) return { dispatch: [failed] }
    return {
      remoteFetches: [
        {
          ...remoteResource(resource, draft),
          force: true,
          onSuccess: event('offline-draft-fetched', { draftId, asked: [...asked, resource] }),
          onFailure: failed,
        },
      ],
    }
  },
  'offline-draft-failed': ({ translate }, { told }) =>
    told
      ? undefined
      : {
          dispatch: [
            event('add-toast', { kind: 'error', text: translate('drafts.not-fetched', 'Error loading draft') }),
          ],
        },
  'offline-draft-stored': (_context, { draftId, versionId }) => ({
    dbUpdates: [set(['offlineDrafts', draftId], versionId)],
  }),
})

/**
 * `versionId` is undefined both before `offlineDrafts` exists and for a draft that isn't in it.
 */
export const subscriptions = defineSubscriptions({
  'offline-draft': (draftId) => (subscribe) => ({
    versionId: subscribe('offline-drafts')?.[draftId],
    loading: subscribe('fetch-state', 'drafts', draftId)?.inFlight === true,
  }),
  'offline-drafts': () => at('offlineDrafts'),
})

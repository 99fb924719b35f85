import { defineEvents, event, type NoParams, type Topic } from '#page/core'
import { type CacheEntries, type FoundWork, isOwnWork, sameTopic } from '#page/sync'
import type { Version } from '#protocol'
import { documentOf } from './recovery'
import type { DraftRecord } from './types'

/*
 * A server whose data went back to an older copy may have lost drafts that still lie on this machine, and nobody can open
 * them to bring them back: the desk doesn't know them any more. So each connection asks for what was written here.
 */

declare module '#page/core' {
  interface Events {
    'list-written-drafts': NoParams
    'written-drafts-listed': { value?: CacheEntries }
    'lost-drafts-found': { written: CacheEntries; response?: { versions: readonly Version[] } }
    /** Nothing as value: the draft was left, and lies among the copies for a quick return. */
    'lost-record-read': { topic: Topic; value?: FoundWork }
    'lost-copy-read': { topic: Topic; value?: unknown }
  }
}

const mostAtOnce = 1_000

export const events = defineEvents({
  'list-written-drafts': ({ db }) =>
    db.env.connected && db.currentAccount?.complete
      ? {
          localDb: [
            {
              query: ['db/hydrate-cache', { branches: ['writtenDrafts'] }],
              onSuccess: event('written-drafts-listed', {}),
            },
          ],
        }
      : undefined,
  'written-drafts-listed': (_context, { value = [] }) => {
    const written = value.slice(0, mostAtOnce)
    const versions = written.map(([, version]) => version as Version)
    return versions.length === 0
      ? undefined
      : {
          channelMessages: [
            {
              command: ['find-lost-versions', { versions }],
              onSuccess: event('lost-drafts-found', { written }),
              onFailure: event('noop'),
            },
          ],
        }
  },
  'lost-drafts-found': ({ db }, { written, response }) => {
    const lost = written.filter(([, version]) => response?.versions.includes(version as Version))
    const topics = lost.map(([path]): Topic => ['drafts', String(path[1])])
    return {
      localDb: topics
        .filter((topic) => !sameTopic(topic, db.topic))
        .map((topic) => ({ query: ['db/read-wip', { topic }], onSuccess: event('lost-record-read', { topic }) })),
    }
  },
  'lost-record-read': ({ db }, { topic, value: work }) => {
    if (!work)
      return { localDb: [{ query: ['db/read-cache', { path: topic }], onSuccess: event('lost-copy-read', { topic }) }] }
    if (!isOwnWork(db, work)) return undefined
    const whole = { ...work, draft: { ...work.draft, document: documentOf(work) } }
    return { dispatchAfter: [event('report-wip', { topic, work: whole, isLost: true })] }
  },
  'lost-copy-read': (_context, { topic, value }) => {
    const draft = value as DraftRecord | undefined
    const syncSession = { baseId: draft?.versionId, pending: [] }
    return draft
      ? {
          dispatchAfter: [
            event('report-wip', { topic, work: { topic, draft, syncSession, buffered: [] }, isLost: true }),
          ],
        }
      : undefined
  },
})

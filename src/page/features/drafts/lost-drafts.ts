import { defineEvents, event, type NoParams, type Topic } from '#page/core'
import { type CacheEntries, type FoundWork, sameTopic } from '#page/sync'
import type { Version } from '#protocol'
import type { DraftRecord } from './types'

/*
 * A server whose data went back to an older copy may have lost drafts that still lie on this machine, and nobody can open
 * them to bring them back: the desk doesn't know them any more. So each connection asks for what was written here and left
 * as a copy; records of unsent work are looked after by `left-work.ts`.
 */

declare module '#page/core' {
  interface Events {
    'list-written-drafts': NoParams
    'written-drafts-listed': { value?: CacheEntries }
    'lost-drafts-found': { written: CacheEntries; response?: { versions: readonly Version[] } }
    /** No window has it open, and none hands it over already. */
    'lost-draft-led': { topic: Topic }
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
      leadFreeTopics: topics
        .filter((topic) => !sameTopic(topic, db.topic))
        .map((topic) => ({ name: topic[1]!, onSuccess: event('lost-draft-led', { topic }) })),
    }
  },
  'lost-draft-led': (_context, { topic }) => {
    const read = event('lost-record-read', { topic })
    return { localDb: [{ query: ['db/read-wip', { topic }], onSuccess: read, onFailure: read }] }
  },
  'lost-record-read': (_context, { topic, value: newer }) => {
    const read = event('lost-copy-read', { topic })
    return newer
      ? { yieldTopic: { name: topic[1]! } }
      : { localDb: [{ query: ['db/read-cache', { path: topic }], onSuccess: read, onFailure: read }] }
  },
  'lost-copy-read': (_context, { topic, value }) => {
    const draft = value as DraftRecord | undefined
    if (!draft) return { yieldTopic: { name: topic[1]! } }
    const syncSession = { baseId: draft.versionId, pending: [] }
    const work = { topic, draft, syncSession, buffered: [] }
    return { dispatchAfter: [event('report-wip', { topic, work, isLost: true })] }
  },
})

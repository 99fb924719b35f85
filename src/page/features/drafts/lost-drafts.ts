import { defineEvents, event, type NoParams, type Topic } from '#page/core'
import { type CacheEntries, type FoundWork, sameTopic } from '#page/sync'
import type { Version } from '#protocol'
import { beginJob, end, handOver, type Sending, whileLeft } from './left-work'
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
    'lost-record-read': Sending & { value?: FoundWork }
    'lost-copy-read': Sending & { value?: unknown }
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
  'lost-draft-led': (context, { topic }) => beginJob(context, topic, (sending) => event('lost-record-read', sending)),
  'lost-record-read': whileLeft((_context, { value: newer, ...sending }) => {
    const read = event('lost-copy-read', sending)
    return newer
      ? end(sending)
      : { localDb: [{ query: ['db/read-cache', { path: sending.topic }], onSuccess: read, onFailure: read }] }
  }),
  'lost-copy-read': whileLeft((context, { value, ...sending }) => {
    const draft = value as DraftRecord | undefined
    if (!draft) return end(sending)
    const syncSession = { baseId: draft.versionId, pending: [] }
    return handOver(context, sending, { topic: sending.topic, draft, syncSession, buffered: [] }, true)
  }),
})

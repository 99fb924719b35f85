import type { Time } from '#domain/ids'
import { defineSubscriptions, type Topic, type Translate } from '#page/core'
import type { TopicKind } from '#protocol'

/** 'pending': on its way for a moment; 'inflight': for longer than a writer should wonder. */
export type SyncStatusName = 'offline' | 'unsaved' | 'historic' | 'ok' | 'pending' | 'inflight'

export interface SyncState {
  online: boolean
  /** The disk has what the server can't take. */
  stored: boolean
  topic: Topic
  settled: boolean
  /** When something last moved. */
  since?: Time
}

declare module '#page/core' {
  interface Subscriptions {
    'sync-state': () => SyncState
    /** What the server can't take stays here, also when the page is closed. */
    'keeps-work?': () => boolean
  }
}

export const longWait = 10_000

/** The flag under which the connection monitor is open. */
export const monitorFlag = 'connection-monitor'

const historicKinds: ReadonlySet<TopicKind> = new Set<TopicKind>([
  'snapshots',
  'revisions',
  'snapshots/compare',
  'snapshots/compare-current',
])

export function syncStatus({ online, stored, topic, settled, since }: SyncState, now: Time): SyncStatusName {
  if (!online) return stored ? 'offline' : 'unsaved'
  if (historicKinds.has(topic[0])) return 'historic'
  if (settled) return 'ok'
  return since === undefined || now - since < longWait ? 'pending' : 'inflight'
}

export function syncStatusText(status: SyncStatusName, translate: Translate): string {
  switch (status) {
    case 'offline':
      return translate('sync.offline', 'Offline. Saved locally.')
    case 'unsaved':
      return translate('sync.offline-unsaved', 'Offline. Not saved.')
    case 'historic':
      return ''
    case 'ok':
      return translate('sync.saved', 'Saved and synced.')
    default:
      return translate('sync.syncing', 'Syncing...')
  }
}

export const subscriptions = defineSubscriptions({
  'keeps-work?': () => (subscribe) => subscribe('disk-usable?') && !subscribe('env').sessionOnly,
  'sync-state': () => (subscribe) => {
    const { inFlightSince = 0, lastAckAt = 0 } = subscribe('sync-mirror') ?? {}
    const topic = subscribe('topic')
    // Until the draft is open, nobody knows whether the disk has words that the server lacks.
    const isOpening = topic[0] === 'drafts' && subscribe('sync-session') === undefined
    return {
      online: subscribe('online?'),
      stored: subscribe('keeps-work?') && !subscribe('storing-work?'),
      topic,
      settled: !isOpening && subscribe('synced?'),
      since: Math.max(inFlightSince, lastAckAt) || undefined,
    }
  },
})

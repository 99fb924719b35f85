import type { Id, Time } from '#domain/ids'
import { type AppDb, defineEvents, endOfflinePrompt, event, type NoParams, set } from '#page/core'
import { localWork, syncClean, syncSettled } from './session'
import type { StallCheck } from './types'

declare module '#page/core' {
  interface Environment {
    /** The window is hidden: its browser may pause it. */
    background?: boolean
  }
  interface Events {
    /** `due`: when it was to run. */
    'sync-stall-check': { id: Id; due?: Time }
    'renew-stalled-connection': { id: Id }
    'sync-shutdown': { diskError?: boolean; timedOut?: boolean; kind?: string; name?: string }
    /** The writer asks whether everything is saved. */
    'check-sync': NoParams
    'page-hidden': { hidden: boolean }
  }
}

const firstCheck = 30_000
const lastCheck = 60_000
const reconnections = [10_000, 40_000]

/** The line seems to work, and yet the message is still on its way. */
const stalled = ({ syncSession, env }: AppDb, { id }: StallCheck): boolean =>
  syncSession?.inFlight?.id === id && env.connected === true

/** A machine that slept wakes with a dead line, and with all its timers due at once. */
const slept = (now: Time, due: Time) => now - due > 5_000

export const events = defineEvents({
  'sync-stall-check': ({ db, now }, { id, due = now }) => {
    const check = db.ui.syncStallCheck
    if (check?.id !== id) return undefined
    if (!stalled(db, check)) {
      const inFlight = db.syncSession?.inFlight
      if (!inFlight) return { dbUpdates: [set(['ui', 'syncStallCheck'], undefined)] }
      // A newer message is out: its time counts from now.
      return {
        dbUpdates: [set(['ui', 'syncStallCheck'], { id: inFlight.id })],
        dispatch: [{ event: event('sync-stall-check', { id: inFlight.id }), delayMs: firstCheck }],
      }
    }
    if (check.warned && !slept(now, due)) return { dispatchAfter: [event('sync-shutdown', {})] }
    return {
      dbUpdates: [set(['ui', 'syncStallCheck', 'warned'], true)],
      channel: 'connect',
      dispatch: [
        ...reconnections.map((delayMs) => ({ event: event('renew-stalled-connection', { id }), delayMs })),
        { event: event('sync-stall-check', { id, due: now + lastCheck }), delayMs: lastCheck },
      ],
    }
  },
  'renew-stalled-connection': ({ db }, { id }) => {
    const check = db.ui.syncStallCheck
    return check?.id === id && stalled(db, check) ? { channel: 'connect' } : undefined
  },
  'check-sync': ({ db }) => {
    const { id, warned } = db.ui.syncStallCheck ?? {}
    if (id === undefined) return undefined
    // Impatience is no proof that the server will never answer.
    return { dispatchAfter: [event(warned ? 'renew-stalled-connection' : 'sync-stall-check', { id })] }
  },
  'sync-shutdown': ({ db, translate }, { diskError, timedOut, kind, name }) => {
    const { ui, env, topic, syncSession } = db
    if (ui.syncError?.shown) return undefined
    const clean = syncClean(db)
    const pausedWrite = diskError === true && kind === 'db--wip-init-fail' && env.background === true && clean
    const backToDesk = pausedWrite && timedOut === true
    const standby = pausedWrite && !env.native && env.localDb?.closing === true
    const title = diskError
      ? translate('sync.disk-error', 'Disk error – cannot work offline')
      : translate('sync.sync-error', 'Sync error')
    return {
      dbUpdates: backToDesk ? [] : [set(['ui', 'syncError'], { title, diskError, standby, shown: true })],
      reportError: {
        kind: backToDesk ? 'WIP-init-fail-timeout-return-to-desk' : (name ?? 'sync-shutdown'),
        data: { kind, timedOut, backToDesk, topic, localDb: env.localDb, background: env.background, syncSession },
        level: 'warning',
      },
      dispatch: backToDesk
        ? [event('switch-topic', { topic: ['desk'] })]
        : [
            ...endOfflinePrompt(db),
            ...(syncSettled(db) ? [] : [event('upload-debug-state', { force: true, reason: 'sync' })]),
          ],
    }
  },
  /** It may be the last that is heard of this page. */
  'page-hidden': ({ db }, { hidden }) => {
    const dbUpdates = [set(['env', 'background'], hidden)]
    if (!hidden || localWork(db).unconfirmed) return { dbUpdates }
    const { topic, ui } = db
    if (!syncSettled(db)) return { dbUpdates, dispatchAfter: [event('write-wip', { topic, reason: 'page-hidden' })] }
    const isNew = ui.recordSteps === undefined && ui.loading === 'done' && !ui.readOnly
    return { dbUpdates, dispatchAfter: [isNew ? event('keep-record', { topic }) : event('store-progress')] }
  },
})

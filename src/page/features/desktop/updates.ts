/*
 * Keeps the state of an update in one place of the database, where the views subscribe to it.
 * Checking and installing are passed on to the native bridge; news from there, and a dismissal,
 * change fields of that state.
 */
import { at, defineEvents, defineSubscriptions, setFields } from '#page/core'
import type { UpdateState } from './types'

const change = (fields: UpdateState) => setFields(at('updateState'), fields)

/**
 * Keeps the views' fractions between 0 and 1: 104 becomes 100, and -3 becomes 0.
 */
const clamped = (percent: number) => Math.min(100, Math.max(0, percent))

export const events = defineEvents({
  'check-updates': () => ({ nativeBridge: [['check-updates', {}]] }),
  'install-update': () => ({ nativeBridge: [['install-update', {}]] }),
  'update-checking': () => ({ dbUpdates: change({ error: undefined }) }),
  'update-progress': (_context, { percent }) => ({
    dbUpdates: change({ percent: clamped(percent), error: undefined }),
  }),
  // Whoever didn't want to watch it come still hears that it is there.
  'update-downloaded': () => ({ dbUpdates: change({ percent: 100, downloaded: true, dismissed: false }) }),
  'update-not-available': () => ({ dbUpdates: change({ percent: undefined }) }),
  'update-error': (_context, { message }) => ({ dbUpdates: change({ error: message, percent: undefined }) }),
  'dismiss-update-progress': () => ({ dbUpdates: change({ dismissed: true }) }),
})

export const subscriptions = defineSubscriptions({ 'update-state': () => at('updateState') })

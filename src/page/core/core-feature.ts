import * as errorReports from './error-reports'
import { reportLargeRemoval } from './large-removals'
import * as newVersion from './new-version'
import * as pageEvents from './page-events'
import { listenToWindow } from './page-listeners'
import { at } from './places'
import { defineFeature } from './registries'
import * as storage from './storage'
import * as supportMessage from './support-message'
import * as topics from './topics/switch-topic'
import { event } from './types'
import * as undo from './undo'

export const core = defineFeature({
  name: 'core',
  events: { ...pageEvents.events, ...topics.events, ...undo.events, ...supportMessage.events, ...newVersion.events },
  subscriptions: { ...pageEvents.subscriptions, ...supportMessage.subscriptions, ...newVersion.subscriptions },
  effects: {
    ...errorReports.effects,
    ...pageEvents.effects,
    ...topics.effects,
    ...storage.effects,
    ...supportMessage.effects,
    ...newVersion.effects,
  },
  pathWatchers: { version: { paths: [at('env', 'connected')], event: event('check-version', {}) } },
  onDocOps: reportLargeRemoval,
  start: (system) => {
    if (typeof window === 'undefined') return
    errorReports.listenToErrors(system)
    listenToWindow(system)
    newVersion.watchVersion(system)
  },
})

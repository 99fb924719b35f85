import * as pageEvents from './page-events'
import { listenToWindow } from './page-listeners'
import { defineFeature } from './registries'
import * as storage from './storage'
import * as topics from './topics/switch-topic'

export const core = defineFeature({
  name: 'core',
  events: { ...pageEvents.events, ...topics.events },
  subscriptions: pageEvents.subscriptions,
  effects: { ...pageEvents.effects, ...topics.effects, ...storage.effects },
  start: (system) => {
    if (typeof window !== 'undefined') listenToWindow(system)
  },
})

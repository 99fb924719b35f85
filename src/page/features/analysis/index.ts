import { defineFeature } from '#page/core'
import { Analyzer } from './analyzer'
import { effects, events, subscriptions } from './events'

export { createWorker } from './analyzer'
export type * from './types'

/** A worker beside the page that has its own copy of the open script, for all that would hold up a key press here. */
export const analysis = defineFeature({
  name: 'analysis',
  events,
  subscriptions,
  effects,
  start: (system) => {
    system.components.analyzer = new Analyzer(system)
  },
  onDocOps: ({ components }, ops, before) => components.analyzer.feed.documentChanged(ops, before),
  afterEvent: ({ components }) => components.analyzer.feed.follow(),
})

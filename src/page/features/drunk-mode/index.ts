/*
 * Ties the mode into the page: a command starts it, its overlay shows while the subscription
 * yields a state, and a change of topic forgets it.
 */
import { at, defineFeature, event } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { events, subscriptions } from './state'
import './types'

/**
 * The dynamic import brings in the overlay with its stylesheet, so registering the feature doesn't
 * load them.
 */
const DrunkModeOverlay = lazyPart(async () => (await import('./overlay')).DrunkModeOverlay)

/** Writing without a way back: nothing can be deleted, and the caret only goes on. */
export const drunkMode = defineFeature({
  name: 'drunk-mode',
  events,
  subscriptions,
  overlays: { 'drunk-mode': shownWhen((subscribe) => subscribe('drunk-mode') !== undefined, DrunkModeOverlay) },
  pathWatchers: { 'drunk-mode': { paths: [at('topic')], event: event('forget-drunk-mode') } },
  commands: {
    'drunk-mode': [
      {
        labels: ['Write drunk', 'Drunk mode'],
        events: [event('start-drunk-mode')],
        whenAll: ['draft-page', 'editable-document'],
        editions: ['quorvel'],
        skipRefocus: true,
      },
    ],
  },
})

import { defineFeature } from '#page/core'
import { DrunkModeOverlay } from './overlay'
import { events, subscriptions } from './state'
import './drunk-mode.css'
import './types'

/** Writing without a way back: nothing can be deleted, and the caret only goes on. */
export const drunkMode = defineFeature({
  name: 'drunk-mode',
  events,
  subscriptions,
  overlays: { 'drunk-mode': DrunkModeOverlay },
  pathWatchers: { 'drunk-mode': { paths: [['topic']], event: ['forget-drunk-mode'] } },
  commands: {
    'drunk-mode': [
      {
        labels: ['Write drunk', 'Drunk mode'],
        events: [['start-drunk-mode']],
        whenAll: ['draft-page', 'editable-document'],
        editions: ['quorvel'],
        skipRefocus: true,
      },
    ],
  },
})

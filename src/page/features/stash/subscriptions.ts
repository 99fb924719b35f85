import { stashOrder } from '#domain/edits'
import { defineSubscriptions } from '#page/core'

export const subscriptions = defineSubscriptions({
  'stash-order': () => stashOrder,
  'stash-view-state': () => ['ui', 'stashViewState'],
  'open-stash-item': () => ['ui', 'stashViewState', 'openItem'],
})

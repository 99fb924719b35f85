import { stashOrder } from '#domain/document/stash'
import { defineSubscriptions } from '#page/core'

export const subscriptions = defineSubscriptions({
  'stash-order': () => stashOrder,
  'stash-view-state': () => ['ui', 'stashViewState'],
  'open-stash-item': () => ['ui', 'stashViewState', 'openItem'],
})

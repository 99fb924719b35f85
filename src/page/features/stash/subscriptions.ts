/*
 * Exposes the stash's order and view state to views; each subscription just points at a place in
 * the db.
 */
import { stashOrder } from '#domain/edits'
import { anyPlace, at, defineSubscriptions } from '#page/core'

export const subscriptions = defineSubscriptions({
  'stash-order': () => anyPlace(stashOrder),
  'stash-view-state': () => at('ui', 'stashViewState'),
  'open-stash-item': () => at('ui', 'stashViewState', 'openItem'),
})

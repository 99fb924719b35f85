/*
 * Lets the search look through the stash, with one part for each item in stash order.
 */
import { childOrder, paragraphsOfOrder } from '#domain/document'
import { stashOrder } from '#domain/edits'
import { event } from '#page/core'
import type { FindSection } from '../find'

export const findSection: FindSection = {
  label: 'Stash',
  icon: 'phosphor/stack',
  order: 30,
  onPages: true,
  parts: (db, translate) =>
    paragraphsOfOrder(db, stashOrder).map(({ id, name }) => ({
      id,
      title: translate('find.stash', 'Stash'),
      name,
      ownerId: id,
      orderPath: childOrder(id),
    })),
  // `open` keeps a repeated request from closing the item, and `keepKeyboard` leaves the focus
  // where it is. An item that is open already needs no event.
  show: (_match, { ownerId }, { db, read }) => [
    ...(read('narrow-screen?') ? [event('set-narrow-view', { view: 'stash' })] : []),
    ...(db.ui.stashViewState?.openItem === ownerId || !ownerId
      ? []
      : [event('stash-item-open', { stashId: ownerId, open: true, keepKeyboard: true })]),
  ],
}

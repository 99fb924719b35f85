import { defineFeature, event } from '#page/core'
import { DistributionDialog } from './dialog'
import { events, followDays, subscriptions } from './events'
import './types'

export { DistributionSettingsPage } from './settings-page'

/** Scripts and papers of a shoot go out by mail, and one sees who has opened them. */
export const distribution = defineFeature({
  name: 'distribution',
  events,
  subscriptions,
  onDocOps: followDays,
  modals: { distribution: DistributionDialog },
  documentMenu: {
    distribution: {
      order: 130,
      for: 'schedule',
      item: ({ subscribe, translate }) =>
        subscribe('can-edit-topic?')
          ? {
              label: translate('distribution.title', 'Distribution'),
              icon: 'phosphor/paper-plane-right',
              event: event('open-distributions', {}),
            }
          : undefined,
    },
  },
})

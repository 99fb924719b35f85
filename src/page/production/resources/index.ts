import { defineFeature, event } from '#page/core'
import * as addresses from './address-events'
import * as attachments from './attachment-events'
import { resourceColumns } from './columns'
import { ResourceDetails } from './details'
import * as edits from './edits'
import { ResourceInspector } from './inspector'
import * as list from './list-events'
import { NewResource } from './new-resource'
import { ResourcePlaces } from './places'
import { SplitResource } from './split-dialog'
import * as splitting from './splitting'
import { subscriptions } from './subscriptions'
import { Resources } from './table'
import './types'

/** The people, places and things of a shoot. */
export const resources = defineFeature({
  name: 'resources',
  events: { ...edits.events, ...list.events, ...splitting.events, ...addresses.events, ...attachments.events },
  subscriptions,
  searches: addresses.searches,
  scheduleViews: {
    resource: {
      order: 60,
      icon: 'phosphor/package',
      name: (translate) => translate('resources.all', 'All Resources'),
      view: Resources,
      crumbs: ({ subscribe }) => {
        const place = subscribe('resource-place')
        const category = subscribe('resource-categories').find(({ id }) => id === place)
        return category ? [{ label: category.label }] : []
      },
      columns: resourceColumns,
      rows: (subscribe, boardId) => subscribe('shown-resources', boardId),
    },
  },
  schedulePlaces: { resources: { order: 40, view: ResourcePlaces } },
  scheduleViewMenu: {
    'always-available': {
      order: 20,
      item: ({ subscribe, translate }, { kind }) =>
        kind === 'resource' && subscribe('can-edit-topic?')
          ? {
              label: translate('resources.mark-always', 'Mark unknown as always available'),
              event: event('mark-unknown-always-available'),
            }
          : undefined,
    },
  },
  inspectorPanels: { 'production/resource': ResourceInspector },
  detailsDialogs: { 'production/resource': ResourceDetails },
  modals: { 'new-resource': NewResource, 'split-resource': SplitResource },
})

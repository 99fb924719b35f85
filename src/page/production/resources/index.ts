import { defineFeature } from '#page/core'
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
      columns: resourceColumns,
      rows: (subscribe, boardId) => subscribe('shown-resources', boardId),
    },
  },
  schedulePlaces: { resources: { order: 40, view: ResourcePlaces } },
  inspectorPanels: { 'production/resource': ResourceInspector },
  detailsDialogs: { 'production/resource': ResourceDetails },
  modals: { 'new-resource': NewResource, 'split-resource': SplitResource },
})

/*
 * Registers everything the resource feature offers as one definition: event handlers,
 * subscriptions, searches, a schedule view and the panels and dialogs for a single resource. The
 * handlers come from six modules and land in one flat map, so an event name used in two of them
 * would be taken from the later spread. The keys under inspectorPanels, detailsDialogs and modals
 * are the strings by which those views are looked up, so a renamed key has to change wherever it
 * is used.
 */
import { defineFeature, event } from '#page/core'
import * as roles from './contact-roles'
import * as addresses from './dialogs/address-events'
import { ResourceDetails } from './dialogs/details'
import { NewResource } from './dialogs/new-resource'
import { SplitResource } from './dialogs/split-dialog'
import * as splitting from './dialogs/splitting'
import * as edits from './edits'
import * as attachments from './inspector/attachment-events'
import { ResourceInspector } from './inspector/inspector'
import { resourceColumns } from './list/columns'
import * as list from './list/events'
import { ResourcePlaces } from './list/places'
import { Resources } from './list/table'
import { subscriptions } from './subscriptions'
import './types'

/** The people, places and things of a shoot. */
export const resources = defineFeature({
  name: 'resources',
  events: {
    ...edits.events,
    ...roles.events,
    ...list.events,
    ...splitting.events,
    ...addresses.events,
    ...attachments.events,
  },
  onDocOps: roles.followRoles,
  subscriptions,
  searches: addresses.searches,
  scheduleViews: {
    resource: {
      order: 60,
      icon: 'phosphor/package',
      name: (translate) => translate('resources.all', 'All Resources'),
      view: Resources,
      // The crumb is the label of the category whose id equals the chosen place. A place that
      // matches no category gives an empty trail.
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
      // The item is offered only in the resource view and only to somebody who may edit the topic.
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

import { defineFeature } from '#page/core'
import * as autoSort from './auto-sort'
import * as boards from './boards'
import { ScheduleDetails } from './dialogs/details'
import * as edits from './edits'
import { Inspector } from './inspector/inspector'
import { InspectorTools } from './inspector/tools'
import { Places, schedulePlaces } from './places'
import * as selection from './selection'
import * as setup from './setup/events'
import { ScheduleWizard } from './setup/wizard'
import { subscriptions } from './subscriptions'
import * as views from './views'
import './types'

/** The shooting schedule of a project: boards of strips, and what follows from them. */
export const schedule = defineFeature({
  name: 'schedule',
  events: {
    ...autoSort.events,
    ...boards.events,
    ...edits.events,
    ...selection.events,
    ...setup.events,
    ...views.events,
  },
  subscriptions: { ...subscriptions, ...views.subscriptions },
  modals: { 'schedule-details': ScheduleDetails },
  scheduleViews: views.scheduleViews,
  schedulePlaces,
  sidebarTabs: {
    'schedule-places': { for: 'schedule', side: 'left', label: 'All', order: 10, panel: Places },
    inspector: {
      for: 'schedule',
      side: 'right',
      label: 'Inspector',
      order: 10,
      panel: Inspector,
      tools: InspectorTools,
    },
  },
  workspaceParts: {
    boards: { for: 'schedule', place: 'center', order: 10, view: views.ScheduleMain },
    'schedule-wizard': {
      for: 'schedule',
      place: 'above-sheet',
      order: 10,
      view: ScheduleWizard,
      when: (subscribe) => subscribe('schedule-state')?.setup !== undefined && subscribe('can-edit-topic?'),
    },
    'board-crumbs': { for: 'schedule', place: 'tool-row-start', order: 10, view: boards.BoardCrumbs },
  },
})

export { BoardSettings } from './board-settings'
export { Availability } from './setup/availability'

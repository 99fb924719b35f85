import { defineFeature } from '#page/core'
import * as autoSort from './auto-sort'
import * as boards from './boards'
import * as edits from './edits'
import { Inspector } from './inspector/inspector'
import { Places, schedulePlaces } from './places'
import * as selection from './selection'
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
    ...views.events,
  },
  subscriptions: { ...subscriptions, ...views.subscriptions },
  scheduleViews: views.scheduleViews,
  schedulePlaces,
  sidebarTabs: {
    'schedule-places': { for: 'schedule', side: 'left', label: 'All', order: 10, panel: Places },
    inspector: { for: 'schedule', side: 'right', label: 'Inspector', order: 10, panel: Inspector },
  },
  workspaceParts: {
    boards: { for: 'schedule', place: 'center', order: 10, view: views.ScheduleMain },
    'board-crumbs': { for: 'schedule', place: 'tool-row-start', order: 10, view: boards.BoardCrumbs },
  },
})

export { BoardSettings } from './board-settings'

import { at, defineFeature, event } from '#page/core'
import * as autoSort from './auto-sort'
import { rememberMoves } from './board/row-list'
import * as updates from './board-updates'
import * as boards from './boards'
import * as calendar from './calendar'
import * as dood from './day-out-of-days'
import { detailsDialogs, ScheduleDetails } from './dialogs/details'
import * as edits from './edits'
import * as inspector from './inspector/events'
import { Inspector, inspectorPanels } from './inspector/inspector'
import { InspectorTools } from './inspector/tools'
import { schedulePlaces, sidebarTabs } from './places'
import * as selection from './selection'
import * as setup from './setup/events'
import { ScheduleWizard } from './setup/wizard'
import { subscriptions } from './subscriptions'
import * as views from './views'
import * as weather from './weather'
import './types'

/** The shooting schedule of a project: boards of strips, and what follows from them. */
export const schedule = defineFeature({
  name: 'schedule',
  events: {
    ...autoSort.events,
    ...boards.events,
    ...updates.events,
    ...calendar.events,
    ...dood.events,
    ...edits.events,
    ...inspector.events,
    ...selection.events,
    ...setup.events,
    ...views.events,
    ...weather.events,
  },
  subscriptions: {
    ...subscriptions,
    ...calendar.subscriptions,
    ...dood.subscriptions,
    ...updates.subscriptions,
    ...views.subscriptions,
    ...weather.subscriptions,
  },
  modals: { 'schedule-details': ScheduleDetails },
  scheduleViews: views.scheduleViews,
  schedulePlaces,
  pathWatchers: {
    ...autoSort.pathWatchers,
    'commented-entity': { paths: [at('ui', 'commentsUi', 'openThread')], event: event('show-commented-entity') },
  },
  afterEvent: updates.goOn,
  onDocOps: (system, ops, before) => {
    rememberMoves(ops)
    updates.followBoard(system, ops, before)
  },
  inspectorPanels,
  detailsDialogs,
  sidebarTabs: {
    ...sidebarTabs,
    inspector: {
      for: 'schedule',
      side: 'right',
      label: 'Inspector',
      order: 10,
      panel: Inspector,
      tools: InspectorTools,
      phone: { icon: 'phosphor/info', order: 20 },
    },
  },
  workspaceParts: {
    ...views.workspaceParts,
    'schedule-wizard': {
      for: 'schedule',
      place: 'above-sheet',
      order: 10,
      view: ScheduleWizard,
      when: (subscribe) => subscribe('schedule-wizard-open?'),
    },
    'board-updates': { for: 'schedule', place: 'tool-row-start', order: 20, view: updates.BoardUpdates },
    'schedule-month': { for: 'schedule', place: 'tool-row-start', order: 15, view: calendar.MonthChoice },
  },
  commands: {
    schedule: [
      {
        for: 'schedule',
        hidden: true,
        bodyOnly: true,
        shortcut: { mod: true, key: 'a' },
        events: [event('select-all-schedule-rows')],
      },
    ],
  },
  inboxMenu: views.inboxMenu,
  documentCrumbs: { board: { for: 'schedule', item: boards.boardCrumb } },
})

export { Cell } from './board/cell'
export { rowClass, rowKeys, rowProps } from './board/row'
export { asColumnHead, asRow, asRowHead } from './board/table-roles'
export { datesText, dateText, Eighths } from './board/texts'
export { BoardSettings } from './board-settings'
export { boardTitle } from './boards'
export { dayNear } from './day-near'
export { DaySelect } from './day-select'
export { edits } from './edits'
export { LinkedResources } from './inspector/linked-resources'
export { EditDetails, Figure, Figures, Heading, Section } from './inspector/parts'
export { SavedViews } from './places'
export { Availability } from './setup/availability'
export { editField } from './typed-field'
export type { ViewColumn } from './views/types'

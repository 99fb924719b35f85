/*
 * Gathers the events, subscriptions and registry entries of the schedule's views for the rest of
 * the page. ScheduleMain picks the component to show from scheduleViews, and the filter menu reads
 * its columns there. workspaceParts places the pieces around the view, and inboxMenu supplies
 * entries that itemsOf turns into menu items.
 */
import { event, type Registries } from '#page/core'
import { columns } from '../board/columns'
import { Days, Inbox, Sheets } from '../board/strip-board'
import { calendar } from '../calendar'
import { dood } from '../day-out-of-days'
import { ViewCrumbs } from './crumbs'
import { FilterBar, hasFilterBar } from './filter-bar'
import * as filtering from './filtering'
import * as opening from './opening'
import * as resizing from './resizing'
import * as saving from './saving'
import { ScheduleMain } from './schedule-view'
import * as sheets from './sheets'
import * as views from './subscriptions'
import { ViewTools } from './toolbar'

/**
 * Event names have to differ between these modules: in a spread the later one would silently
 * replace the earlier.
 */
export const events = { ...filtering.events, ...opening.events, ...resizing.events, ...saving.events, ...sheets.events }

/**
 * The same holds for subscription names.
 */
export const subscriptions = { ...views.subscriptions, ...resizing.subscriptions }

/**
 * The keys are the view kinds that ScheduleMain looks up. 'board' has to stay, as it is the
 * fallback for a kind without an entry.
 */
export const scheduleViews: Registries['scheduleViews'] = {
  dood,
  calendar,
  board: {
    order: 10,
    icon: 'phosphor/rows',
    // A function rather than a string, so the name is translated when it is asked for and not when
    // the module loads.
    name: (translate) => translate('schedule.board', 'Board'),
    view: Days,
    withInbox: true,
    columns,
  },
  unscheduled: {
    order: 20,
    icon: 'phosphor/tray-arrow-down',
    name: (translate) => translate('schedule.unscheduled-place', 'Unscheduled'),
    // The inbox is the whole view here, so withInbox is left out; with it ScheduleMain would draw
    // a second one below.
    view: ({ boardId }) => <Inbox boardId={boardId} full />,
    count: (subscribe, boardId) => subscribe('unscheduled-ids', boardId).length,
    columns,
  },
  sheet: {
    order: 50,
    icon: 'phosphor/files',
    name: (translate) => translate('schedule.all-sheets', 'All Sheets'),
    view: Sheets,
    crumbs: sheets.sheetCrumbs,
    // The rows come from 'shown-sheets' but the count from 'board-sheets', so a change to one does
    // not carry over to the other.
    rows: (subscribe, boardId) => subscribe('shown-sheets', boardId),
    count: (subscribe, boardId) => subscribe('board-sheets', boardId).length,
    columns,
  },
}

/**
 * The script version and the filters share the place 'above-sheet', with orders 10 and 20. Each
 * brings a when condition of its own.
 */
export const workspaceParts: Registries['workspaceParts'] = {
  schedule: { for: 'schedule', place: 'center', order: 10, view: ScheduleMain, onPhone: true },
  'view-crumbs': { for: 'schedule', place: 'tool-row-start', order: 10, view: ViewCrumbs },
  'view-tools': { for: 'schedule', place: 'tool-row-end', order: 90, view: ViewTools },
  'script-version': {
    for: 'schedule',
    place: 'above-sheet',
    order: 10,
    view: sheets.ScriptVersion,
    when: sheets.choosesVersion,
  },
  'view-filters': { for: 'schedule', place: 'above-sheet', order: 20, view: FilterBar, when: hasFilterBar },
}

/**
 * Each item is a function of context and place, so its label and disabled state are worked out
 * when the menu is built.
 */
export const inboxMenu: Registries['inboxMenu'] = {
  'auto-sort': {
    order: 10,
    // Disabled while the board has no unscheduled strips, as there is nothing to sort.
    item: ({ translate, subscribe }, { boardId }) => ({
      label: translate('schedule.auto-sort', 'Auto-sort strips'),
      disabled: subscribe('unscheduled-ids', boardId).length === 0,
      event: event('auto-sort-strips', { boardId }),
    }),
  },
  'group-by-location': {
    order: 20,
    item: ({ translate }, { boardId }) => ({
      label: translate('schedule.group-by-location', 'Group by Location'),
      event: event('group-strips-by-location', { boardId }),
    }),
  },
  'move-to-board': {
    order: 30,
    // Depends on the same list as auto-sort, so both entries are enabled and disabled together.
    item: ({ translate, subscribe }, { boardId }) => ({
      label: translate('schedule.move-to-board', 'Move to board'),
      disabled: subscribe('unscheduled-ids', boardId).length === 0,
      event: event('move-strips-to-board', { boardId }),
    }),
  },
}

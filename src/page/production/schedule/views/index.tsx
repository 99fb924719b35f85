import type { Registries } from '#page/core'
import { columns } from '../board/columns'
import { Days, Inbox, Sheets } from '../board/strip-board'
import * as filtering from './filtering'
import * as opening from './opening'

export { ScheduleMain } from './schedule-view'
export { subscriptions } from './subscriptions'

export const events = { ...filtering.events, ...opening.events }

export const scheduleViews: Registries['scheduleViews'] = {
  board: {
    order: 10,
    icon: 'phosphor/rows',
    name: (translate) => translate('schedule.board', 'Board'),
    view: Days,
    withInbox: true,
    columns,
  },
  unscheduled: {
    order: 20,
    icon: 'phosphor/tray-arrow-down',
    name: (translate) => translate('schedule.unscheduled-place', 'Unscheduled'),
    view: ({ boardId }) => <Inbox boardId={boardId} full />,
    count: (subscribe, boardId) => subscribe('unscheduled-ids', boardId).length,
    columns,
  },
  sheet: {
    order: 50,
    icon: 'phosphor/files',
    name: (translate) => translate('schedule.all-sheets', 'All Sheets'),
    view: Sheets,
    count: (subscribe, boardId) => subscribe('board-sheets', boardId).length,
    columns,
  },
}

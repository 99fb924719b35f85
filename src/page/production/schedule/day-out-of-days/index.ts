/*
 * Ties the table, its category menu and its columns together as one schedule view. Its rows are
 * the resources of the shown groups, without the category heads.
 */
import type { ScheduleView } from '../views/types'
import { columns } from './columns'
import { CategoryChoice, DayOutOfDays } from './day-out-of-days'

export { events, subscriptions } from './state'

export const dood: ScheduleView = {
  order: 30,
  icon: 'phosphor/grid-nine',
  name: (translate) => translate('dood.short', 'DOOD'),
  view: DayOutOfDays,
  tools: CategoryChoice,
  rows: (subscribe, boardId) => subscribe('dood-groups', boardId).flatMap(({ resourceIds }) => resourceIds),
  columns,
}

/*
 * Describes the calendar as a view of the schedule, shown along with the inbox, and passes on its
 * events and subscriptions.
 */
import type { ScheduleView } from '../views/types'
import { Calendar } from './calendar'

export { MonthChoice } from './calendar'
export { events, subscriptions } from './state'

export const calendar: ScheduleView = {
  order: 40,
  icon: 'phosphor/calendar',
  name: (translate) => translate('calendar.title', 'Calendar'),
  view: Calendar,
  withInbox: true,
}

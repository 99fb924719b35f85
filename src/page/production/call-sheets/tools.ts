/*
 * Adds two entries to the tools of the schedule, one for the call sheet and one for the export of
 * a one-line schedule.
 */
import { event, type Registries } from '#page/core'
import { dayNear } from '../schedule'

export const tools: Registries['scheduleTools'] = {
  'call-sheet': {
    order: 30,
    item: ({ translate, dispatch, system }, { boardId }) => ({
      label: translate('call-sheet.call-sheet', 'Call Sheet'),
      icon: 'phosphor/megaphone-simple',
      // The day is looked up at the click, from the state at that moment.
      onClick: () => dispatch(event('call-sheet-open-request', { dayId: dayNear(system.read, boardId) })),
    }),
  },
  'one-line-schedule': {
    order: 40,
    item: ({ translate }) => ({
      label: translate('call-sheet.one-line-schedule', 'One Line Schedule'),
      icon: 'phosphor/list-dashes',
      event: event('schedule-export-open', { kind: 'oneliner' }),
    }),
  },
}

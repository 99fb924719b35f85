import type { Id } from '#domain/ids'
import { entityById } from '#domain/schedule'
import { event, type Registries, type ViewContext } from '#page/core'

/** The day that somebody is at, or else the first on which is worked. */
function dayNear({ subscribe }: ViewContext, boardId: Id): Id | undefined {
  const document = subscribe('document')
  const days = (subscribe('board-index', boardId)?.dayIds ?? []).filter(
    (id) => document && !entityById(document, 'schedule/day', id)?.dayOff,
  )
  const inFocus = subscribe('day-in-focus')
  return days.find((id) => id === inFocus) ?? days[0]
}

export const tools: Registries['scheduleTools'] = {
  'call-sheet': {
    order: 30,
    item: (context, { boardId }) => ({
      label: context.translate('call-sheet.call-sheet', 'Call Sheet'),
      icon: 'phosphor/megaphone-simple',
      event: event('call-sheet-open-request', { dayId: dayNear(context, boardId) }),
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

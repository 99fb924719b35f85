import type { Id } from '#domain/ids'
import { entityById } from '#domain/schedule'
import { event, type Registries, type Subscribe } from '#page/core'
import { formatDateYmd } from '#page/kit'

/** The day that somebody is at, or else the next one that people wait to hear of: after today, or the first. */
function dayNear(read: Subscribe, boardId: Id): Id | undefined {
  const document = read('document')
  const board = read('board-index', boardId)
  const days = (board?.dayIds ?? []).filter((id) => document && !entityById(document, 'schedule/day', id)?.dayOff)
  const inFocus = read('day-in-focus')
  const today = formatDateYmd(new Date())
  return days.find((id) => id === inFocus) ?? days.find((id) => (board?.days[id]?.date ?? '') > today) ?? days[0]
}

export const tools: Registries['scheduleTools'] = {
  'call-sheet': {
    order: 30,
    item: ({ translate, dispatch, system }, { boardId }) => ({
      label: translate('call-sheet.call-sheet', 'Call Sheet'),
      icon: 'phosphor/megaphone-simple',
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

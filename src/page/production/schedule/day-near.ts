import type { Id } from '#domain/ids'
import { entityById } from '#domain/schedule'
import type { Subscribe } from '#page/core'
import { formatDateYmd } from '#page/kit'

/** The day that somebody is at, or else the next one that people wait to hear of: after today, or the first. */
export function dayNear(read: Subscribe, boardId: Id): Id | undefined {
  const document = read('document')
  const board = read('board-index', boardId)
  const days = (board?.dayIds ?? []).filter((id) => document && !entityById(document, 'schedule/day', id)?.dayOff)
  const inFocus = read('day-in-focus')
  const today = formatDateYmd(new Date())
  return days.find((id) => id === inFocus) ?? days.find((id) => (board?.days[id]?.date ?? '') > today) ?? days[0]
}

import type { Document } from '#domain/document'
import type { Day, Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { weekdayOf, workingDates } from '../dates'
import { type Entity, entityById, newEntity, type ScheduleSettings } from '../entities'
import { settingsOf } from '../settings'
import { boardList, insertAfter, isDay, setFields } from './steps'

type Dates = 'extraWorkingDays' | 'daysOff'

/** A board that has no dates of its own takes those of the whole schedule over with the first one. */
function markDate(board: Entity<'schedule/board'>, settings: ScheduleSettings, dates: Dates, date: Day, is: boolean) {
  const own = board.settings?.[dates]
  const { [date]: _date, ...others } = settings[dates] ?? {}
  return own
    ? setFields(board.id, { [keyText(['settings', dates, date])]: is || undefined })
    : setFields(board.id, { [keyText(['settings', dates])]: is ? { ...others, [date]: true } : others })
}

/** Whether the settings let nobody work on a date. */
export const isFreeDate = (settings: ScheduleSettings, date: Day): boolean =>
  settings.daysOff?.[date] === true ||
  !(settings.shootingWeekdays?.includes(weekdayOf(date)) || settings.extraWorkingDays?.[date])

/** A date on which nobody worked gets a new day; those behind it keep their dates. */
export function makeWorkingDay(document: Document, boardId: Id, date: Day): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  const settings = settingsOf(document, board)
  if (!board || !isFreeDate(settings, date)) return []
  const isUsual = settings.shootingWeekdays.includes(weekdayOf(date)) || settings.extraWorkingDays?.[date] === true
  const ops = [
    ...(settings.daysOff?.[date] ? [markDate(board, settings, 'daysOff', date, false)] : []),
    ...(isUsual ? [] : [markDate(board, settings, 'extraWorkingDays', date, true)]),
  ]
  if (settings.startDate === undefined || date < settings.startDate) return ops
  const dates = workingDates(settings)
  const next = board.days.findIndex((id) => isDay(document, id) && (dates.next().value ?? '') > date)
  return next < 0
    ? ops
    : [...ops, insertAfter(boardList(boardId, 'days'), board.days[next - 1], [newEntity('schedule/day', {})])]
}

/** The day of this date and all behind it move on, with their strips. */
export function markDayOff(document: Document, boardId: Id, date: Day): ParagraphOp[] {
  const board = entityById(document, 'schedule/board', boardId)
  const settings = settingsOf(document, board)
  if (!board || isFreeDate(settings, date)) return []
  const isExtra = !settings.shootingWeekdays.includes(weekdayOf(date))
  return [
    isExtra
      ? markDate(board, settings, 'extraWorkingDays', date, false)
      : markDate(board, settings, 'daysOff', date, true),
  ]
}

import { dayLabel, unitName } from '#domain/reports/papers'
import { event, type Subscribe, view } from '#page/core'
import { DaySelect } from '../../schedule'
import { paperLanguage } from './language'
import type { ScheduleExport } from './types'

/** Which day is printed, or all. */
export const PaperDay = view<{ all?: string }>('production/paper-day', ({ all }, { subscribe, dispatch }) => (
  <DaySelect
    className="tw:w-44"
    dayId={subscribe('schedule-export')?.dayId}
    all={all}
    onChange={(dayId) => dispatch(event('schedule-export-select-day', { dayId }))}
  />
))

/** In the name of a file. */
export function nameOfDay(subscribe: Subscribe, { dayId }: Pick<ScheduleExport, 'dayId'>): string | undefined {
  const day = dayId === undefined ? undefined : subscribe('day-entry', dayId)
  const source = subscribe('paper-source')
  const unit = day && source && unitName(source, day.boardId, day.date)
  return day && [dayLabel(paperLanguage(subscribe), day), unit].filter(Boolean).join(' ')
}

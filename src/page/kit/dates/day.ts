import { TZDate } from '@date-fns/tz'
import type { Day, Time } from '#domain/ids'
import { formatDatePlain, formatDateYmd } from './format'

/** A day as the calendar grid wants it: its first moment on this machine. */
export const dayToDate = (day: Day): Date => {
  const [year, month, date] = day.split('-').map(Number)
  return new Date(year!, month! - 1, date)
}

export const dateToDay = (date: Date): Day => formatDateYmd(date)

/** The day that a moment falls on in a zone; without one, on this machine. */
export const dayAt = (time: Time, timeZone?: string): Day =>
  dateToDay(timeZone ? new TZDate(time, timeZone) : new Date(time))

/** 'Jan 1, 2021'. */
export const formatDay = (day: Day): string => formatDatePlain(dayToDate(day))

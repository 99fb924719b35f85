import type { Day } from '#domain/ids'
import type { DateRange, ScheduleSettings, Weekday } from './entities'

const dayLength = 86_400_000

export const dayAfter = (day: Day, days = 1): Day =>
  new Date(Date.parse(day) + days * dayLength).toISOString().slice(0, 10)

export const weekdayOf = (day: Day): Weekday => (new Date(day).getUTCDay() || 7) as Weekday

export interface CalendarDay {
  date: Day
  isOff: boolean
}

/** After so many days without work nobody looks for another. */
const longestPause = 3660

/** The dates on which is worked, from the first one on, and between them those that were taken off. */
export function* calendarOf({ startDate, shootingWeekdays = [], extraWorkingDays, daysOff }: ScheduleSettings) {
  if (startDate === undefined) return
  let pause = 0
  for (let date = startDate; pause < longestPause; date = dayAfter(date)) {
    const isMeant = shootingWeekdays.includes(weekdayOf(date)) || extraWorkingDays?.[date] === true
    const isOff = daysOff?.[date] === true
    pause = isMeant && !isOff ? 0 : pause + 1
    if (isMeant) yield { date, isOff } satisfies CalendarDay
  }
}

/** The dates of a board's days, one after the other. */
export function* workingDates(settings: ScheduleSettings) {
  for (const { date, isOff } of calendarOf(settings)) if (!isOff) yield date
}

const earlier = (a: Day, b: Day): Day => [a, b].toSorted()[0]!
const later = (a: Day, b: Day): Day => [a, b].toSorted()[1]!

const isWithin = (date: Day, { from, to }: DateRange) => from <= date && date <= to

/** Without ranges somebody is always there; where none is left, never. */
export const isAvailable = (ranges: readonly DateRange[] | undefined, date: Day | undefined): boolean =>
  ranges === undefined || (date !== undefined && ranges.some((range) => isWithin(date, range)))

/** In their order, each only once; ranges that touch are one. */
export function mergeDateIntervals(ranges: readonly DateRange[]): DateRange[] {
  const merged: DateRange[] = []
  for (const range of ranges.toSorted((a, b) => (a.from < b.from ? -1 : a.from > b.from ? 1 : 0))) {
    const last = merged.at(-1)
    if (!last || range.from > dayAfter(last.to)) merged.push(range)
    else merged[merged.length - 1] = { from: last.from, to: later(last.to, range.to) }
  }
  return merged
}

/** What is left of the ranges without the dates of one. */
export const subtractDateRange = (ranges: readonly DateRange[], removed: DateRange): DateRange[] =>
  ranges.flatMap((range) => {
    if (range.to < removed.from || range.from > removed.to) return [range]
    return [
      ...(range.from < removed.from ? [{ from: range.from, to: dayAfter(removed.from, -1) }] : []),
      ...(range.to > removed.to ? [{ from: dayAfter(removed.to), to: range.to }] : []),
    ]
  })

/** The dates that both have. */
export const commonDates = (some: readonly DateRange[], others: readonly DateRange[]): DateRange[] =>
  some.flatMap((a) =>
    others.flatMap((b) => {
      const [from, to] = [later(a.from, b.from), earlier(a.to, b.to)]
      return from <= to ? [{ from, to }] : []
    }),
  )

/*
 * Works out which month a board's calendar shows and which dates fill its grid. The event puts a
 * month into the schedule state, calendar-month prefers that one to the month of the board's first
 * day, and calendar-dates builds its weeks around whichever month comes out. Dates are texts of
 * the form year-month-day, so comparing them as strings compares them in time.
 */
import type { Day, Id } from '#domain/ids'
import { dayAfter, entityById, isFreeDate, settingsOf, weekdayOf } from '#domain/schedule'
import { defineEvents, defineSubscriptions, stable } from '#page/core'
import { dayAt } from '#page/kit'
import { changeState } from '../address'

/** The first of a month, as a date. */
type Month = Day

export interface CalendarDate {
  date: Day
  dayId?: Id
  isOff: boolean
  /** Of the month before or after. */
  isOutside: boolean
}

declare module '#page/core' {
  interface Events {
    'show-calendar-month': { month: Month }
  }
  interface Subscriptions {
    /** The one that somebody went to, else that in which the board begins. */
    'calendar-month': (boardId: Id) => Month
    /** Whole weeks, from Monday on. */
    'calendar-dates': (boardId: Id) => readonly CalendarDate[]
  }
}

const monthOf = (date: Day): Month => `${date.slice(0, 7)}-01`

/** So many months later. */
export const monthAfter = (month: Month, count: number): Month => {
  // A text with a date alone is read as UTC, so the month is also changed and written out in UTC.
  // The year carries over: 2024-12-01 and a count of 1 give 2025-01-01.
  const date = new Date(month)
  date.setUTCMonth(date.getUTCMonth() + count)
  return monthOf(date.toISOString())
}

export const events = defineEvents({
  'show-calendar-month': ({ db }, { month }) => changeState(db, { calendarMonth: month }),
})

export const subscriptions = defineSubscriptions({
  'calendar-month': (boardId) => (subscribe) => {
    const { dayIds = [], days = {} } = subscribe('board-index', boardId) ?? {}
    const chosen = subscribe('schedule-state')?.calendarMonth
    return chosen ?? monthOf(days[dayIds[0] ?? '']?.date ?? dayAt(Date.now()))
  },
  'calendar-dates': (boardId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const { dayIds = [], days = {} } = subscribe('board-index', boardId) ?? {}
      const month = subscribe('calendar-month', boardId)
      if (!document) return []
      const settings = settingsOf(document, entityById(document, 'schedule/board', boardId))
      const byDate = new Map(dayIds.map((id) => [days[id]!.date, id]))
      // Goes back to the Monday on or before the first: for a Wednesday, 3, that is 1 - 3 = -2
      // days.
      const first = dayAfter(month, 1 - weekdayOf(month))
      const end = monthAfter(month, 1)
      const dates: CalendarDate[] = []
      // Behind the month's end this runs on until the next Monday, which is no longer added, so
      // the last week is full.
      for (let date = first; date < end || weekdayOf(date) !== 1; date = dayAfter(date)) {
        const dayId = byDate.get(date)
        // What the day itself says wins, even a false; the settings decide only where it says
        // nothing.
        const isOff = entityById(document, 'schedule/day', dayId)?.dayOff ?? isFreeDate(settings, date)
        dates.push({ date, dayId, isOff, isOutside: monthOf(date) !== month })
      }
      return dates
    }),
})

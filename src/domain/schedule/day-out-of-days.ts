import type { Document } from '#domain/document'
import type { Day, Id } from '#domain/ids'
import type { BoardIndex } from './board-index'
import { dayAfter, isAvailable, weekdayOf } from './dates'
import { type Entity, entityById } from './entities'

/** What somebody does on a day: begins, works, waits, ends, or comes for this day alone. */
export type DayCode = 'SW' | 'W' | 'H' | 'WF' | 'SWF'

export interface BoardDate {
  date: Day
  /** None on dates between two shooting days on which nobody works. */
  dayId?: Id
  /** Of the shooting day. */
  number?: number
  isOff: boolean
}

/** Every date from a board's first shooting day to its last one. */
export function boardDates(document: Document, { dayIds, days }: BoardIndex): BoardDate[] {
  const shooting = new Map(
    dayIds.flatMap((id): [Day, BoardDate][] => {
      const { date, number } = days[id]!
      const isOff = entityById(document, 'schedule/day', id)?.dayOff === true
      return date === undefined ? [] : [[date, { date, dayId: id, number, isOff }]]
    }),
  )
  const last = [...shooting.keys()].at(-1)
  const dates: BoardDate[] = []
  for (
    let date = [...shooting.keys()][0];
    date !== undefined && last !== undefined && date <= last;
    date = dayAfter(date)
  )
    dates.push(shooting.get(date) ?? { date, isOff: true })
  return dates
}

/** From Monday to Sunday; the first and the last one may be shorter. */
export function weeksOf(dates: readonly BoardDate[]): BoardDate[][] {
  const weeks: BoardDate[][] = []
  for (const entry of dates) {
    if (weeks.length === 0 || weekdayOf(entry.date) === 1) weeks.push([])
    weeks.at(-1)!.push(entry)
  }
  return weeks
}

export interface ResourceDays {
  codes: Readonly<Record<Day, DayCode>>
  work: number
  /** Days of waiting between two of work. */
  hold: number
  /** Dates on which it is needed and can't come. */
  away: ReadonlySet<Day>
}

const codeOf = (isFirst: boolean, isLast: boolean): DayCode => (isFirst ? (isLast ? 'SWF' : 'SW') : isLast ? 'WF' : 'W')

/** The days on which a board needs somebody or something, and those between. */
export function resourceDays({ dayIds, days }: BoardIndex, resource: Entity<'production/resource'>): ResourceDays {
  const shooting = dayIds.flatMap((id) => {
    const { date, resourceIds } = days[id]!
    return date === undefined ? [] : [{ date, isNeeded: resourceIds.includes(resource.id) }]
  })
  const first = shooting.findIndex(({ isNeeded }) => isNeeded)
  const last = shooting.findLastIndex(({ isNeeded }) => isNeeded)
  const codes = shooting.flatMap(({ date, isNeeded }, place): [Day, DayCode][] => {
    if (first < 0 || place < first || place > last) return []
    return [[date, isNeeded ? codeOf(place === first, place === last) : 'H']]
  })
  const working = codes.filter(([, code]) => code !== 'H').map(([date]) => date)
  return {
    codes: Object.fromEntries(codes),
    work: working.length,
    hold: codes.length - working.length,
    away: new Set(working.filter((date) => !isAvailable(resource.availability, date))),
  }
}

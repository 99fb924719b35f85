import type { Day } from './ids'

export interface MonthProgress {
  /** Of each day up to today. */
  days: { day: Day; words: number }[]
  today: number
  /** What today takes, so that all is written when the month is over. */
  todayGoal: number
  total: number
}

interface Counted {
  /** Words at the end of each day on which somebody wrote. */
  totals: Readonly<Record<Day, number>>
  /** And before this month. */
  before: number
  goal: number
}

const dayOf = (month: string, date: number): Day => `${month}${String(date).padStart(2, '0')}`

/** What a month has brought so far. Its first day counts all that there was. */
export function monthProgress({ totals, before, goal }: Counted, today: Day): MonthProgress {
  const month = today.slice(0, 8)
  const date = Number(today.slice(8))
  const length = new Date(Date.UTC(Number(today.slice(0, 4)), Number(today.slice(5, 7)), 0)).getUTCDate()
  let last = before
  const days = Array.from({ length: date }, (_, index) => {
    const day = dayOf(month, index + 1)
    const total = totals[day]
    if (total === undefined) return { day, words: 0 }
    const words = Math.max(0, total - (index === 0 ? 0 : last))
    last = total
    return { day, words }
  })
  const written = days.at(-1)!.words
  const left = Math.max(0, goal - last + written)
  return { days, today: written, todayGoal: Math.ceil(left / (length - date + 1)), total: last }
}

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
  /** Days on which somebody was at it: how many words it had then, and how many of these they wrote on that day. */
  days: Readonly<Record<Day, { total: number; words: number }>>
  /** Words that it has, and those that it is to have. */
  total: number
  goal: number
}

export const achievements = ['first-day', 'week', 'half', 'whole'] as const
export type Achievement = (typeof achievements)[number]

const week = 7

const dayOf = (month: string, date: number): Day => `${month}${String(date).padStart(2, '0')}`

/** What a month has brought so far. Its first day counts all that there was. */
export function monthProgress({ days: known, total, goal }: Counted, today: Day): MonthProgress {
  const month = today.slice(0, 8)
  const date = Number(today.slice(8))
  const length = new Date(Date.UTC(Number(today.slice(0, 4)), Number(today.slice(5, 7)), 0)).getUTCDate()
  const days = Array.from({ length: date }, (_, index) => {
    const day = dayOf(month, index + 1)
    const { [day]: noted } = known
    return { day, words: Math.max(0, (index === 0 ? noted?.total : noted?.words) ?? 0) }
  })
  const written = days.at(-1)!.words
  const left = Math.max(0, goal - total + written)
  return { days, today: written, todayGoal: Math.ceil(left / (length - date + 1)), total }
}

/** How far somebody has come in a month. It stays so, whatever they take out later. */
export function reached({ days, goal }: Pick<Counted, 'days' | 'goal'>): ReadonlySet<Achievement> {
  const dates = Object.keys(days).map((day) => Number(day.slice(8)))
  const inRow = (date: number): boolean => Array.from({ length: week }, (_, more) => date + more).every(isKnown)
  const isKnown = (date: number): boolean => dates.includes(date)
  const most = Math.max(0, ...Object.values(days).map(({ total }) => total))
  const isReached: Record<Achievement, boolean> = {
    'first-day': dates.length > 0,
    week: dates.some(inRow),
    half: most >= goal / 2,
    whole: most >= goal,
  }
  return new Set(achievements.filter((achievement) => isReached[achievement]))
}

/** Days in a row up to now: whoever wrote until yesterday has the whole of today to go on. */
export const currentStreak = (days: readonly { streak: number }[]): number =>
  days.at(-1)?.streak || (days.at(-2)?.streak ?? 0)

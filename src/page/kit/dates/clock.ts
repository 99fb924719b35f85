import { useEffect, useState } from 'react'
import type { Time } from '#domain/ids'
import type { Translate } from '#page/core'

/** The present time, for views that say how long ago something was; it draws them again as it goes on. */
export function useClock(interval = 1000): Time {
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), interval)
    return () => clearInterval(timer)
  }, [interval])
  return now
}

export const weekdays = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const

export type Weekday = (typeof weekdays)[number]

/** Short names of the days, Monday first. */
export const weekdayLabels = (translate: Translate): Record<Weekday, string> =>
  Object.fromEntries(weekdays.map((day) => [day, translate(`weekday.${day}`, day)])) as Record<Weekday, string>

import type { Day } from '#domain/ids'
import type { DayEntry, ShootingDay } from '#domain/schedule'

// What paper says is the same for everybody on a set, whatever language the application has for them.

const dates = (options: Intl.DateTimeFormatOptions) => {
  const format = new Intl.DateTimeFormat('en-US', { ...options, timeZone: 'UTC' })
  return (date: Day): string => format.format(Date.parse(date))
}

/** Monday, May 18, 2026. */
export const longDate = dates({ weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' })
/** Mon, May 18, 2026. */
export const shortDate = dates({ weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' })

export const dayLabel = ({ number, count }: Pick<DayEntry, 'number' | 'count'>, { dayOff }: Partial<ShootingDay>) =>
  dayOff ? 'Day OFF' : `Day ${number} of ${count}`

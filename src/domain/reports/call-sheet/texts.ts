import type { Day } from '#domain/ids'
import type { DayEntry, ShootingDay } from '#domain/schedule'

// What paper says is the same for everybody on a set, whatever language the application has for them.

const dates = (options: Intl.DateTimeFormatOptions) => {
  const format = new Intl.DateTimeFormat('en-GB', { ...options, timeZone: 'UTC' })
  return (date: Day): string => {
    const parts = Object.fromEntries(format.formatToParts(Date.parse(date)).map(({ type, value }) => [type, value]))
    return `${parts['weekday']}, ${parts['day']} ${parts['month']} ${parts['year']}`
  }
}

/** Monday, 18 May 2026. */
export const longDate = dates({ weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' })
/** Mon, 18 May 2026. */
export const shortDate = dates({ weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' })

export const dayLabel = ({ number, count }: Pick<DayEntry, 'number' | 'count'>, { dayOff }: Partial<ShootingDay>) =>
  dayOff ? 'Day OFF' : `Day ${number} of ${count}`

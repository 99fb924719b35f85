import timeZoneAt from '@photostructure/tz-lookup'
import { getTimes } from 'suncalc'
import type { Day } from '#domain/ids'

/** A place on the earth. */
export interface Spot {
  lat: number
  lng: number
  timeZone?: string | undefined
}

export const timeZoneOf = ({ lat, lng, timeZone }: Spot): string => timeZone ?? timeZoneAt(lat, lng)

/** What the clocks of a time zone show, in minutes after midnight. */
export function clockTime(at: Date, timeZone: string): number {
  const format = new Intl.DateTimeFormat('en', { timeZone, hour: 'numeric', minute: 'numeric', hourCycle: 'h23' })
  const parts = Object.fromEntries(format.formatToParts(at).map(({ type, value }) => [type, Number(value)]))
  return parts['hour']! * 60 + parts['minute']!
}

/** When the sun rises and sets on a date. Near the poles it doesn't on some. */
export function sunMoments({ lat, lng }: Spot, date: Day): { sunrise?: Date; sunset?: Date } {
  const noon = new Date(Date.parse(`${date}T12:00Z`) - (lng / 15) * 3_600_000)
  const { sunrise, sunset } = getTimes(noon, lat, lng)
  return { ...(sunrise && { sunrise }), ...(sunset && { sunset }) }
}

export interface SunTimes {
  /** In minutes after midnight, as the clocks there go. */
  sunrise?: number
  sunset?: number
}

export function sunTimes(spot: Spot, date: Day): SunTimes {
  const { sunrise, sunset } = sunMoments(spot, date)
  const timeZone = timeZoneOf(spot)
  return {
    ...(sunrise && { sunrise: clockTime(sunrise, timeZone) }),
    ...(sunset && { sunset: clockTime(sunset, timeZone) }),
  }
}

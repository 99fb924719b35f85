import { getTimes } from 'suncalc'
import type { Day, Id } from '#domain/ids'
import type { Entity, Location, Weather } from './entities'
import type { ScheduleIndex } from './schedule-index'

/** What the clocks of a time zone show, in minutes after midnight. */
function clockTime(at: Date, timeZone: string): number {
  const format = new Intl.DateTimeFormat('en', { timeZone, hour: 'numeric', minute: 'numeric', hourCycle: 'h23' })
  const parts = Object.fromEntries(format.formatToParts(at).map(({ type, value }) => [type, Number(value)]))
  return parts['hour']! * 60 + parts['minute']!
}

/**
 * When the sun rises and sets on a date, as the clocks there show it. Near the poles it doesn't on some, and where nobody
 * knows how the clocks go there is nothing to say.
 */
export function sunTimes({ lat, lng, timeZone }: Location, date: Day): Pick<Weather, 'sunrise' | 'sunset'> {
  if (timeZone === undefined) return {}
  const noon = new Date(Date.parse(`${date}T12:00Z`) - (lng / 15) * 3_600_000)
  const { sunrise, sunset } = getTimes(noon, lat, lng)
  return {
    ...(sunrise && { sunrise: clockTime(sunrise, timeZone) }),
    ...(sunset && { sunset: clockTime(sunset, timeZone) }),
  }
}

const boardOf = ({ boards }: ScheduleIndex, dayId: Id) => Object.values(boards).find(({ days }) => days[dayId])

/** Where a day is shot: the first of its sets that is on the map. */
export function dayLocation(index: ScheduleIndex, dayId: Id): Location | undefined {
  const { days = {}, strips = {} } = boardOf(index, dayId) ?? {}
  for (const id of days[dayId]?.itemIds ?? []) {
    const { times, mainSetId = '' } = strips[id] ?? {}
    const location = times && index.scenes.resources.byId.get(mainSetId)?.location
    if (location) return location
  }
  return undefined
}

/** What a forecast tells of a day. */
export const ofForecast = ['conditions', 'conditionCode', 'high', 'low', 'updated', 'askedFor'] as const

/** The day was moved since somebody asked. */
export const isOutdated = ({ askedFor }: Weather, date: Day | undefined): boolean =>
  askedFor !== undefined && askedFor !== date

function withoutForecast(weather: Weather): Weather {
  const { sunrise, sunset } = weather
  return { ...(sunrise !== undefined && { sunrise }), ...(sunset !== undefined && { sunset }) }
}

/** What is known of the sky over a day: what was typed or asked, and the sun, which follows from its place and its date. */
export function dayWeather(index: ScheduleIndex, { id, weather }: Entity<'schedule/day'>): Weather {
  const location = dayLocation(index, id)
  const date = boardOf(index, id)?.days[id]?.date
  const known = weather && isOutdated(weather, date) ? withoutForecast(weather) : weather
  return { ...(location && date !== undefined && sunTimes(location, date)), ...known }
}

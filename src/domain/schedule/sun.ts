import { getTimes } from 'suncalc'
import type { Document } from '#domain/document'
import type { Day, Id } from '#domain/ids'
import { type Board, entitiesOf, entityById, type Location, type Weather } from './entities'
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

/** The sky of a date on a board. `dayId`: the day that is shot then. */
export function skyOf(document: Document, board: Board, dayId: Id, date: Day | undefined): Weather {
  const known = date === undefined ? undefined : board.skies?.[date]
  if (known) return known
  const own = entityById(document, 'schedule/day', dayId)?.weather
  const isMeant = (weather: Weather | undefined) => weather && weather.askedFor === date
  const told = [own, ...entitiesOf(document, 'schedule/day', board.days).map(({ weather }) => weather)].find(isMeant)
  const { askedFor: _date, ...sky } = told ?? (own?.askedFor === undefined ? (own ?? {}) : {})
  return sky
}

/** What is known of the sky over a day: what was typed or asked, and the sun, which follows from its place and its date. */
export function dayWeather(document: Document, index: ScheduleIndex, dayId: Id): Weather {
  const [boardId, board] = Object.entries(index.boards).find(([, { days }]) => days[dayId]) ?? []
  const date = board?.days[dayId]?.date
  const location = dayLocation(index, dayId)
  return {
    ...(location && date !== undefined && sunTimes(location, date)),
    ...skyOf(document, entityById(document, 'schedule/board', boardId)!, dayId, date),
  }
}

import type { Document } from '#domain/document'
import type { Day, Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { entityById, type Weather } from '../entities'
import { wholeSettings } from '../settings'
import { isOutdated, ofForecast } from '../sun'
import { degreesIn } from './settings'
import { setFields } from './steps'

/** In degrees Celsius. */
type Sky = Pick<Weather, 'high' | 'low' | 'conditions' | 'conditionCode'>

const setWeather = (dayId: Id, weather: Readonly<Record<string, unknown>>): ParagraphOp =>
  setFields(
    dayId,
    Object.fromEntries(Object.entries(weather).map(([field, value]) => [keyText(['weather', field]), value])),
  )

/** What was said of a day before it came to this date, and isn't shown any more. */
function forgetOldSky(document: Document, dayId: Id, date: Day | undefined): ParagraphOp[] {
  const { weather } = entityById(document, 'schedule/day', dayId) ?? {}
  return weather && isOutdated(weather, date)
    ? [setWeather(dayId, Object.fromEntries(ofForecast.map((field) => [field, undefined])))]
    : []
}

/** What somebody types about the sky over a day is about the date that it has, as a forecast is. */
export const typeWeather = (
  document: Document,
  dayId: Id,
  { field, value, date }: { field: string; value: unknown; date: Day | undefined },
): ParagraphOp[] => [
  ...forgetOldSky(document, dayId, date),
  setWeather(dayId, { [field]: value, ...(date !== undefined && { askedFor: date }) }),
]

/** What a forecast says of a day; what it doesn't say stays as it was typed. The sun follows from place and date. */
export function storeForecast(
  document: Document,
  dayId: Id,
  { high, low, conditions, conditionCode }: Sky,
  { now, date }: { now: Time; date: Day },
): ParagraphOp[] {
  const { unitSystem = 'metric' } = wholeSettings(document)
  const degrees = (celsius: number | undefined) => (celsius === undefined ? undefined : degreesIn(unitSystem, celsius))
  const sky = { conditions, conditionCode, high: degrees(high), low: degrees(low), updated: now, askedFor: date }
  const known = Object.entries(sky).filter(([, value]) => value !== undefined)
  return [...forgetOldSky(document, dayId, date), setWeather(dayId, Object.fromEntries(known))]
}

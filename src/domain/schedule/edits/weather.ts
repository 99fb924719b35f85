import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { wholeSettings } from '../settings'
import { clockTime } from '../sun'
import { degreesIn } from './settings'
import { setFields } from './steps'

/** In degrees Celsius, and in seconds since 1970. */
export interface Sky {
  high?: number
  low?: number
  conditions?: string
  conditionCode?: string
  sunrise?: number
  sunset?: number
}

/** What a forecast says of a day; what it doesn't say stays as it was typed. */
export function storeForecast(
  document: Document,
  dayId: Id,
  { high, low, sunrise, sunset, conditions, conditionCode }: Sky,
  { timeZone = 'UTC', now }: { timeZone?: string | undefined; now: Time },
): ParagraphOp[] {
  const { unitSystem = 'metric' } = wholeSettings(document)
  const degrees = (celsius: number | undefined) => celsius && degreesIn(unitSystem, celsius)
  const clock = (seconds: number | undefined) => seconds && clockTime(new Date(seconds * 1000), timeZone)
  const known = Object.entries({
    conditions,
    conditionCode,
    high: degrees(high),
    low: degrees(low),
    sunrise: clock(sunrise),
    sunset: clock(sunset),
    updated: now,
  }).filter(([, value]) => value !== undefined)
  return [setFields(dayId, Object.fromEntries(known.map(([field, value]) => [keyText(['weather', field]), value])))]
}

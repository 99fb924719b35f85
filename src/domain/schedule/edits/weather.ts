import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Weather } from '../entities'
import { wholeSettings } from '../settings'
import { degreesIn } from './settings'
import { setFields } from './steps'

/** In degrees Celsius. */
type Sky = Pick<Weather, 'high' | 'low' | 'conditions' | 'conditionCode'>

/** What a forecast says of a day; what it doesn't say stays as it was typed. The sun follows from place and date. */
export function storeForecast(
  document: Document,
  dayId: Id,
  { high, low, conditions, conditionCode }: Sky,
  now: Time,
): ParagraphOp[] {
  const { unitSystem = 'metric' } = wholeSettings(document)
  const degrees = (celsius: number | undefined) => (celsius === undefined ? undefined : degreesIn(unitSystem, celsius))
  const known = Object.entries({ conditions, conditionCode, high: degrees(high), low: degrees(low), updated: now })
  return [
    setFields(
      dayId,
      Object.fromEntries(
        known.flatMap(([field, value]) => (value === undefined ? [] : [[keyText(['weather', field]), value]])),
      ),
    ),
  ]
}

import type { Document } from '#domain/document'
import type { Day, Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Weather } from '../entities'
import { wholeSettings } from '../settings'
import { skyOf } from '../sun'
import { degreesIn } from './settings'
import { positionOf, setFields } from './steps'

/** In degrees Celsius. */
type Sky = Pick<Weather, 'high' | 'low' | 'conditions' | 'conditionCode'>

/** The sky of the date that a day has; what another day said of it before comes along. */
function setSky(document: Document, dayId: Id, date: Day | undefined, sky: Readonly<Record<string, unknown>>) {
  const board = positionOf(document, dayId)?.board
  if (!board) return []
  const path = date === undefined ? ['weather'] : ['skies', date]
  const known = date === undefined || board.skies?.[date] ? {} : skyOf(document, board, dayId, date)
  const fields = Object.entries({ ...known, ...sky }).map(([field, value]) => [keyText([...path, field]), value])
  return [setFields(date === undefined ? dayId : board.id, Object.fromEntries(fields))]
}

export const typeWeather = (
  document: Document,
  dayId: Id,
  { field, value, date }: { field: string; value: unknown; date: Day | undefined },
): ParagraphOp[] => setSky(document, dayId, date, { [field]: value })

/** What a forecast says of a day; what it doesn't say stays as it was typed. The sun follows from place and date. */
export function storeForecast(
  document: Document,
  dayId: Id,
  { high, low, conditions, conditionCode }: Sky,
  { now, date }: { now: Time; date: Day },
): ParagraphOp[] {
  const { unitSystem = 'metric' } = wholeSettings(document)
  const degrees = (celsius: number | undefined) => (celsius === undefined ? undefined : degreesIn(unitSystem, celsius))
  const sky = { conditions, conditionCode, high: degrees(high), low: degrees(low), updated: now }
  const known = Object.entries(sky).filter(([, value]) => value !== undefined)
  return setSky(document, dayId, date, Object.fromEntries(known))
}

import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { entityById } from './entities'
import { sceneField } from './scenes'

const hour = 60
const firstStart = 8 * hour

/** In minutes after midnight. */
export interface CalendarTime {
  start: number
  end: number
}

/**
 * When the rows of a day are in its calendar. Each has an hour, whatever its scene needs, and what it takes to set up comes
 * before it; the day begins with its first row.
 */
export function calendarTimes(document: Document, itemIds: readonly Id[]): Readonly<Record<Id, CalendarTime>> {
  const times: Record<Id, CalendarTime> = {}
  let previous: CalendarTime | undefined
  for (const id of itemIds) {
    const strip = entityById(document, 'schedule/strip', id)
    const setup = (strip && sceneField(entityById(document, 'schedule/sheet', strip.sheetId), strip, 'setupTime')) ?? 0
    const start: number = previous ? previous.end + setup : firstStart
    previous = { start, end: start + hour }
    times[id] = previous
  }
  return times
}

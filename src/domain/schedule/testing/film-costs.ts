/*
 * Counts strips, days, changes of place, paid days and awkward turns between day and night from
 * the laid board, without the sums that the search keeps. It reads the first board, which must
 * exist.
 */
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { scheduleIndex } from '../schedule-index'
import { laidStrip } from '../scheduler/laid-strip'

/** What a producer reads off a board, counted there. */
export function filmCosts(document: Document) {
  const boardId = document.production!['boards']![0]!
  const index = scheduleIndex(document)
  const { dayIds, days } = index.boards[boardId]!
  const stripsOf = (id: Id) => days[id]!.itemIds.flatMap((each) => laidStrip(document, index, boardId, each) ?? [])
  const byDay = dayIds.map(stripsOf)
  const strips = byDay.flat()
  const lights = byDay.map((each) => each.map(({ timeOfDay }) => timeOfDay.trim().toLowerCase()))
  // The days on which someone works, ascending because the board is walked in order; a day is
  // there twice if two strips need the person. First and last give the paid span: days 2 and 5
  // make 4.
  const working = new Map<Id, number[]>()
  for (const [day, { cast }] of byDay.flatMap((each, day) => each.map((strip) => [day, strip] as const)))
    for (const id of cast) working.set(id, [...(working.get(id) ?? []), day])
  return {
    strips: strips.length,
    days: dayIds.length,
    changes: strips.filter(({ place }, index) => index > 0 && place !== strips[index - 1]!.place).length,
    paidDays: [...working.values()].reduce((sum, days) => sum + days.at(-1)! - days[0]! + 1, 0),
    mixedDays: lights.filter((each) => ['day', 'night'].every((light) => each.includes(light))).length,
    sleepless: lights.filter((each, day) => each.includes('day') && lights[day - 1]?.includes('night')).length,
  }
}

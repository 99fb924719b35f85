/*
 * Builds one page for each strip of a board. stripReport finds the board and settles which ids to
 * print and in what order; stripPage looks each one up in the board's index and puts its card and
 * linked resources under the heading from dayName. Ids without an entry fall away, so there can be
 * fewer pages than ids.
 */
import type { Id } from '#domain/ids'
import type { Box, Section } from '../pages'
import type { PaperLanguage } from '../paper-language'
import { boardOf, type PaperBoard, type PaperChoice, type PaperSource, unitName } from '../paper-source'
import { linkedResources, stripCard } from './cards'
import { pageTitle, reportPage } from './frame'
import { stripFacts } from './strip-facts'

/** Where a strip is: its date, or what its day is called. */
export function dayName({ say, date }: PaperLanguage, { index }: PaperBoard, dayId: Id | undefined): string {
  const day = dayId === undefined ? undefined : index.days[dayId]
  // An id that the index doesn't know reads the same as no day at all.
  if (!day) return say('Unscheduled')
  return day.date === undefined ? say('Day %1', day.number) : date(day.date)
}

function stripPage(source: PaperSource, place: PaperBoard, id: Id, filter?: string): Section[] {
  const entry = place.index.strips[id]
  if (!entry) return []
  const strip = stripFacts(source, place, id, entry)
  const boxes: Box[] = [
    pageTitle(dayName(source.language, place, strip.dayId)),
    stripCard(source.language, strip, { start: strip.start, isWhole: true }),
    ...linkedResources(source, entry.resourceIds),
  ]
  const footer = `${source.language.say('Strip #%1', strip.name)}\u00a0\u00a0${strip.sceneHeading}`
  return [
    reportPage(
      source,
      { title: 'Strip Report', footer, filter, unit: unitName(source, place.board.id) },
      { kind: 'stack', gap: 9, boxes },
    ),
  ]
}

/** A page for each strip, those without a day at the end. */
export function stripReport(source: PaperSource, choice: PaperChoice): Section[] {
  const place = boardOf(source, choice)
  if (!place) return []
  const { dayIds, days, unscheduledIds } = place.index
  const all = [...dayIds.flatMap((id) => days[id]!.itemIds), ...unscheduledIds]
  // Only missing ids fall back to the whole board; an empty list gives no pages, and given ids
  // keep their own order.
  return (choice.ids ?? all).flatMap((id) => stripPage(source, place, id, choice.filter))
}

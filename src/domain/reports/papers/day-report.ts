/*
 * Builds one section for each day asked for: a card that sums the day up, its weather, a card for
 * each strip, and the resources that it needs. The figures come from the board's index, what was
 * entered for the day from the document, and a day that lacks either is passed over. The parts are
 * spread into one stack in reading order, and those with nothing to say leave no heading behind.
 */
import type { Id } from '#domain/ids'
import {
  clockText,
  type DayEntry,
  dayWeather,
  degreeSign,
  durationText,
  entitiesOf,
  entityById,
  settingsOf,
  workText,
} from '#domain/schedule'
import type { Box, Section } from '../pages'
import { dayLabel } from '../paper-language'
import { boardOf, type PaperBoard, type PaperChoice, type PaperSource, unitName } from '../paper-source'
import { card, factsBox, heading, linkedResources, stripCard } from './cards'
import { eighthsRuns, pausesOf } from './figures'
import { reportPage } from './frame'
import { words, written } from './ink'
import { stripFacts } from './strip-facts'

/**
 * Midnight is 0 and is printed as a time; only undefined becomes a dash.
 */
const time = (minutes: number | undefined) => (minutes === undefined ? '–' : clockText(minutes))

function weatherBoxes({ document, index, language }: PaperSource, dayId: Id): Box[] {
  const { conditions, low, high, sunrise, sunset } = dayWeather(document, index, dayId)
  // Empty conditions count as unknown, but a temperature of 0 is known. One known value is enough
  // for the section.
  if ([conditions || undefined, low, high, sunrise, sunset].every((each) => each === undefined)) return []
  // Rounds to whole degrees, 20.6 to 21, and a no-break space keeps the sign on the line of its
  // number. A missing value is a dash and not undefined, so factsBox keeps all four places.
  const degrees = (value: number | undefined) =>
    `${value === undefined ? '–' : Math.round(value)}\u00a0${degreeSign(document)}`
  return [
    heading(language.say('Weather')),
    ...(conditions ? [words(conditions)] : []),
    ...factsBox(language, [
      { label: 'low', value: degrees(low) },
      { label: 'high', value: degrees(high) },
      { label: 'sunrise', value: time(sunrise) },
      { label: 'sunset', value: time(sunset) },
    ]),
  ]
}

/** What stands among the strips and isn't one. */
const breaksOf = ({ document }: PaperSource, { itemIds }: DayEntry) =>
  entitiesOf(document, 'schedule/banner', itemIds).reduce((sum, { shootDuration = 0 }) => sum + shootDuration, 0)

function dayPage(source: PaperSource, place: PaperBoard, id: Id, filter?: string): Section[] {
  const { document, language } = source
  const entry = place.index.days[id]
  const day = entityById(document, 'schedule/day', id)
  // The ids may come from the choice, so a day needn't be on this board or in the document.
  if (!entry || !day) return []
  const { number, count, date, eighths, shots, resourceIds } = entry
  // The items of a day also include banners, which have no strip in the index and are passed over
  // here; their minutes are in the breaks on the day's card. Strips without times are left out
  // too, and aren't counted in the heading.
  const strips = entry.itemIds.flatMap((item) => {
    const strip = place.index.strips[item]
    return strip?.times ? stripFacts(source, place, item, strip) : []
  })
  const name = day.title?.text.trim()
  // The first strip with an address, in the order of the day, speaks for the whole day.
  const address = strips.find((strip) => strip.address)?.address
  const label = dayLabel(language, entry, day)
  // The day's own call time goes before the start of day in the board's settings. Pages show a
  // dash at 0 eighths, while travel, setup and breaks disappear at 0. The strip cards below don't
  // mention travel and setup, so this card is where their sums can be read.
  const boxes: Box[] = [
    card(
      language,
      { label: 'Day', number: String(number), count, time: day.callTime ?? settingsOf(document, place.board).dayStart },
      [
        ...(name ? [written(name, { bold: true })] : []),
        ...(date === undefined ? [] : [words(language.date(date), { bold: true })]),
        ...factsBox(language, [
          { label: 'Crew call', value: day.crewCall === undefined ? undefined : clockText(day.crewCall) },
          { label: 'Work duration', value: workText(entry) },
          { label: 'Pages', value: eighths > 0 ? eighthsRuns(eighths) : '–' },
          { label: 'Shots', value: shots },
        ]),
        ...factsBox(
          language,
          (
            [
              ['Travel', pausesOf(entry, place.index, 'travel')],
              ['Setup', pausesOf(entry, place.index, 'setup')],
              ['Breaks', breaksOf(source, entry)],
            ] as const
          ).map(([label, minutes]) => ({ label, value: minutes ? durationText(minutes) : undefined })),
        ),
        ...(address ? [words(address)] : []),
      ],
    ),
    ...weatherBoxes(source, day.id),
    ...(strips.length > 0 ? [heading(language.say('Strips'), strips.length)] : []),
    ...strips.map((strip) => stripCard(language, strip, { showsAddress: true })),
    ...linkedResources(source, resourceIds),
  ]
  return [
    reportPage(
      source,
      { title: 'Day Report', footer: label, filter, unit: unitName(source, place.board.id) },
      { kind: 'stack', gap: 9, boxes },
    ),
  ]
}

/** A page or more for each shooting day: when, where, what, and who has to be there. */
export function dayReport(source: PaperSource, choice: PaperChoice): Section[] {
  const place = boardOf(source, choice)
  // Days follow the order of the list that is given. An empty list gives no pages; only a missing
  // one stands for all days of the board.
  return place ? (choice.ids ?? place.index.dayIds).flatMap((id) => dayPage(source, place, id, choice.filter)) : []
}

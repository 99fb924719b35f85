/*
 * Builds the pages about single resources, one section for each, so that each starts on a page of
 * its own. The report finds the board, gathers where each resource is used and turns that into
 * facts, from which the boxes are made: head, availability, strips, moving times and linked
 * resources. The builders only read these facts and return an empty list when they have nothing to
 * say, so they can be joined without further checks. The totals are worked out from the strips in
 * one place and used both in the head and below the strips.
 */
import { paletteColor } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  type DateRange,
  durationText,
  eighthsText,
  entityById,
  mergeDateIntervals,
  resourceUse,
  shownName,
} from '#domain/schedule'
import type { Box, Section } from '../pages'
import type { PaperLanguage, PaperText } from '../paper-language'
import { boardOf, type PaperBoard, type PaperChoice, type PaperSource, unitName } from '../paper-source'
import { type Fact, factsBox, heading, linkedResources, parted, stripCard } from './cards'
import { pageTitle, reportPage } from './frame'
import { ink, sign, signs, words, written } from './ink'
import {
  datesAsRanges,
  documentsOf,
  picturesOf,
  type Resource,
  type ResourceFacts,
  resourceFacts,
} from './resource-facts'
import { dayName } from './strip-report'

/**
 * Merged ranges include both ends, so a single day comes as from and to being equal and is printed
 * once.
 */
const rangeText =
  ({ date, week }: PaperLanguage) =>
  ({ from, to }: DateRange) =>
    from === to ? date(from) : week(from, to)

/**
 * Zero gives an empty text, which the caller filters out together with its separator.
 */
const counted = ({ say }: PaperLanguage, count: number, one: PaperText, more: PaperText) =>
  count > 0 ? say(count === 1 ? one : more, count) : ''

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0)

/** What those come to that are shot; nothing that one of them doesn't say. */
function totalsOf({ strips: all, dates }: ResourceFacts) {
  // Omitted strips stay in the list of cards but count in none of the sums.
  const strips = all.filter(({ omitted }) => !omitted)
  // One strip without a length spoils the total: 3, 0 and 5 eighths give 0, not 8, and no pages
  // are printed. No strips at all come to the same.
  const eighths = strips.every((strip) => strip.eighths > 0) ? sum(strips.map((strip) => strip.eighths)) : 0
  // Scenes are counted by sheet, so two strips of one sheet are one scene. Days are those with a
  // date. A strip without a shoot duration lends its estimate: 90 set and 60 estimated give 150,
  // marked as estimated.
  return {
    scenes: new Set(strips.map(({ sheetId }) => sheetId)).size,
    pages: eighths ? eighthsText(eighths) : '',
    days: dates.length,
    duration: sum(strips.map(({ shootDuration, estimate }) => shootDuration ?? estimate)),
    isEstimated: strips.some(({ shootDuration }) => shootDuration === undefined),
  }
}

/**
 * Used both to cut the rows and to fill them up; the two have to agree.
 */
const picturesInRow = 3

const pictureBoxes = ({ scheduleId }: PaperSource, resource: Resource): Box[] =>
  parted(picturesOf(resource), picturesInRow).map((row) => ({
    kind: 'columns',
    gap: 9,
    padding: [3, 0],
    boxes: Array.from({ length: picturesInRow }, (_, place): Box => {
      // A row always gets three boxes. Of four pictures the last stands alone beside two empty
      // texts, which keep it as wide as those above.
      const imageKey = row[place]
      return imageKey === undefined
        ? words('')
        : { kind: 'picture', height: 120, picture: { scriptId: scheduleId, imageKey } }
    }),
  }))

function headBoxes(source: PaperSource, facts: ResourceFacts): Box[] {
  const { resource, category, title, contact } = facts
  const totals = totalsOf(facts)
  const { language } = source
  // Parts with nothing to say are empty texts and are filtered out before joining, so no stray
  // dots remain.
  const summary = [
    counted(language, totals.scenes, '%1 scene', '%1 scenes'),
    totals.pages && language.say('%1 script pages', totals.pages),
    counted(language, totals.days, '%1 shoot day', '%1 shoot days'),
  ]
  // The first line that is left is printed bold: the name, or the email where there is no name.
  const said = [contact?.name, contact?.email, contact?.phoneNumber].filter((line) => line?.trim())
  const description = resource.description?.text.trim()
  return [
    {
      kind: 'columns',
      widths: [6, { share: 1 }],
      gap: 4.5,
      staysWithNext: true,
      boxes: [
        { ...sign(signs.dot, 6, (category && paletteColor(category.color)) ?? ink.line), padding: [2.6, 0] },
        words(`${category?.label ?? ''} #${resource.categoryNumber ?? ''}`, { color: ink.muted }),
      ],
    },
    pageTitle(title || language.say('Unnamed resource')),
    ...(description ? [written(description)] : []),
    ...pictureBoxes(source, resource),
    ...documentsOf(source, resource).map(({ name, url }) => words([{ text: name, link: url, underline: true }])),
    ...(resource.address?.trim() ? [words(resource.address)] : []),
    ...(summary.some(Boolean) ? [words(summary.filter(Boolean).join(' · '), { color: ink.muted })] : []),
    ...(said.length > 0
      ? [
          words(
            said.map((line, index) => ({ text: index > 0 ? `\n${line}` : line!, bold: index === 0 })),
            { frame: ink.line, padding: 6, isWhole: true },
          ),
        ]
      : []),
  ]
}

function availabilityBoxes(language: PaperLanguage, { resource, dates, status }: ResourceFacts): Box[] {
  // The status is only asked for when an availability was entered; otherwise the answer is
  // "Always". Touching or repeated dates are merged into ranges before they are printed, one to a
  // line.
  const facts: Fact[] = [
    { label: 'Department', value: resource.department },
    { label: 'Quantity', value: resource.quantity },
    { label: 'Availability', value: resource.availability ? status : language.say('Always') },
    { label: 'Shoot dates', value: datesAsRanges(dates).map(rangeText(language)).join('\n') },
    {
      label: 'Available dates',
      value: mergeDateIntervals(resource.availability ?? [])
        .map(rangeText(language))
        .join('\n'),
    },
  ]
  return factsBox(language, facts, 3)
}

/** Its strips by their days, each with the time at which the day begins for it. */
function stripBoxes(language: PaperLanguage, place: PaperBoard, facts: ResourceFacts): Box[] {
  const { strips } = facts
  if (strips.length === 0) return []
  // The totals leave out omitted strips, while the number in the heading counts every card that
  // follows.
  const { duration, isEstimated, pages } = totalsOf(facts)
  // A later entry replaces an earlier one, so going backwards leaves the first strip of each day.
  // Omitted ones go under '' and can't take a day's place: of A (omitted), B and C on one day, B
  // gets the start time.
  const firstShot = new Map(strips.toReversed().map((strip) => [strip.omitted ? '' : strip.dayId, strip]))
  const total = `${language.say(isEstimated ? 'Total estimated time' : 'Total shoot duration')} ${durationText(duration)}`
  return [
    heading(language.say('Strips'), strips.length),
    ...strips.flatMap((strip, index): Box[] => {
      // Compares with the strip before only, so strips of one day have to stand together, or the
      // day's name would be printed twice.
      const isFirst = index === 0 || strips[index - 1]!.dayId !== strip.dayId
      return [
        ...(isFirst ? [words(dayName(language, place, strip.dayId), { bold: true, staysWithNext: true })] : []),
        stripCard(language, strip, { start: firstShot.get(strip.dayId) === strip ? strip.start : undefined }),
      ]
    }),
    words([total, pages && language.say('%1 script pages', pages)].filter(Boolean).join(' · '), { color: ink.muted }),
  ]
}

function movingBoxes({ document, language }: PaperSource, { resource }: ResourceFacts): Box[] {
  const ways = Object.entries(resource.movingTimes ?? {})
    .flatMap(([id, minutes]) => {
      const from = entityById(document, 'production/resource', id)
      // Ways from a resource that is gone, deleted or now in another category are dropped, though
      // their minutes are still stored.
      return from && !from.deleted && from.category === resource.category ? [{ from: shownName(from), minutes }] : []
    })
    .sort((a, b) => a.from.localeCompare(b.from, undefined, { numeric: true }))
  if (ways.length === 0) return []
  return [
    heading(language.say('Moving times')),
    ...ways.map(({ from, minutes }) =>
      words([{ text: `${language.say('from %1', from)}  ` }, { text: durationText(minutes), bold: true }]),
    ),
  ]
}

/** A page or more for each resource: what it is, when it can come, and when it has to. */
export function resourceReport(source: PaperSource, choice: PaperChoice): Section[] {
  const place = boardOf(source, choice)
  if (!place) return []
  // Reckoned once for the whole board and then looked up for each resource.
  const uses = resourceUse(place.index)
  const unit = unitName(source, choice.boardId)
  const { byId } = source.index.scenes.resources
  // Chosen ids keep their order and aren't checked for deletion; only the full list leaves deleted
  // resources out.
  const ids: readonly Id[] = choice.ids ?? [...byId.keys()].filter((id) => !byId.get(id)!.deleted)
  return ids.flatMap((id) => {
    // An id that isn't known is passed over, so a choice of such ids alone gives no pages.
    const resource = byId.get(id)
    if (!resource) return []
    // A resource that the board doesn't use has no entry in uses; it still gets its page, without
    // strips or shoot dates.
    const facts = resourceFacts(source, place, resource, uses.get(id))
    const { category, title } = facts
    const boxes = [
      { kind: 'stack' as const, gap: 3, boxes: headBoxes(source, facts) },
      ...availabilityBoxes(source.language, facts),
      ...stripBoxes(source.language, place, facts),
      ...(resource.tagType === 'tag/set' ? movingBoxes(source, facts) : []),
      ...linkedResources(source, Object.keys(resource.linkedResources ?? {})),
    ]
    const shown = title || source.language.say('Unnamed resource')
    const footer = `${category?.label ?? ''} #${resource.categoryNumber ?? ''}\u00a0\u00a0${shown}`
    // The same fallback as for the dot in the head, so both agree when there is no category.
    const color = (category && paletteColor(category.color)) ?? ink.line
    return reportPage(
      source,
      { title: 'Resource Report', footer, color, filter: choice.filter, unit },
      { kind: 'stack', gap: 9, boxes },
    )
  })
}

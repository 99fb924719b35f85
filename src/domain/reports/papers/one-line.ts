/*
 * Lays out a whole board as one table, with a bar for each day and below it a row for each scene
 * or banner. The columns are settled first, since those with nothing to say are dropped and the
 * spans of the bars and banners are counted from what remains. Each row is then built for that set
 * of columns, and the finished table goes into the page frame that reports share. A board without
 * any such rows gives no section at all.
 */
import { sceneSluglineColor } from '#domain/analysis'
import { titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import { type DayEntry, durationText, entitiesOf, entityById, stripTexts, workText } from '#domain/schedule'
import type { Box, Cell, ColumnWidth, Section, TableRow } from '../pages'
import type { PaperText } from '../paper-language'
import {
  boardName,
  boardOf,
  hasSeveralScripts,
  type PaperBoard,
  type PaperChoice,
  type PaperSource,
} from '../paper-source'
import { eighthsBox, pausesText, shootTime, unscheduledNote } from './figures'
import { pageTitle, reportPage } from './frame'
import { ink, thinned, words, written } from './ink'

const padding = [1.875, 3.75] as const

interface Column {
  label: PaperText
  width: ColumnWidth
  align?: 'right'
}

/**
 * The order counts: the cells of stripRow follow it, and the spans rely on Pages, Est. time, Day
 * and Cast being the last four.
 */
const columns: readonly Column[] = [
  { label: 'No.', width: 33, align: 'right' },
  { label: 'Ep.', width: 24, align: 'right' },
  { label: 'I/E', width: 30 },
  { label: 'Set', width: 150 },
  { label: 'D/N', width: 63 },
  { label: 'Pages', width: 39, align: 'right' },
  { label: 'Est. time', width: 48, align: 'right' },
  { label: 'Day', width: 30 },
  { label: 'Cast', width: { share: 1 } },
]

/** A board with the columns that say something there. */
type Place = PaperBoard & { columns: readonly Column[] }

/**
 * Looks at all strips of the board, not at each page or day, so the table has the same columns
 * from beginning to end.
 */
function withColumns({ document, index: { scenes } }: PaperSource, place: PaperBoard): Place {
  const strips = Object.entries(place.index.strips)
  // Labels not named here are undefined, which keeps their columns.
  const isEmpty: Partial<Record<PaperText, boolean>> = {
    'Ep.': !hasSeveralScripts(place.board),
    Day: !strips.some(([id, entry]) => stripTexts(document, scenes, entry, id).scriptDay),
  }
  return { ...place, columns: columns.filter(({ label }) => !isEmpty[label]) }
}

/**
 * Asked by the rows as well, so that a cell is left out exactly where its column is.
 */
const has = (place: Place, label: PaperText) => place.columns.some((column) => column.label === label)

/** Behind what is counted. */
const lastColumns = (place: Place) => (has(place, 'Day') ? 2 : 1)

const bar = { fill: ink.bar, frame: ink.bar, padding }

/**
 * The spans have to add up to the number of columns. With all nine, the label takes 5, pages and
 * time 1 each, and the pauses 2; without Ep. and Day there are seven, split into 4, 1, 1 and 1.
 */
function dayRow({ language }: PaperSource, place: Place, day: DayEntry): TableRow {
  const { number, count, date, eighths, itemIds } = day
  const color = ink.barText
  const label = `${language.say('Day %1 of %2', number, count)}${date === undefined ? '' : `  ${language.date(date)}`}`
  const row = (name: string, pages: Box, time: string, hidden: string): TableRow => ({
    cells: [
      { ...words(name, { color, bold: true }), span: place.columns.length - lastColumns(place) - 2 },
      pages,
      words(time, { color, align: 'right' }),
      { ...words(hidden, { color }), span: lastColumns(place) },
    ].map((cell) => ({ ...cell, ...bar })),
  })
  // The continued form repeats the label but leaves pages, time and pauses blank, so the day's
  // figures are stated once.
  return {
    ...row(label, eighthsBox(eighths, { color }), workText(day), pausesText(language, day, place.index)),
    staysWithNext: itemIds.length > 0,
    goesOnAs: row(`${label}  ${language.say('continued')}`, words(''), '', ''),
  }
}

/** A scene on one line, as far as that goes: below its set stand what happens there and, the first time, the address. */
function stripRow(source: PaperSource, place: Place, id: Id, shownSets: Set<Id>): TableRow {
  // The caller has checked that the id is a strip; for a banner's id the next line would give
  // undefined and the row would fail.
  const { document, sluglineColors } = source
  const entry = place.index.strips[id]!
  const texts = stripTexts(document, source.index.scenes, entry, id)
  const set = entityById(document, 'production/resource', entry.mainSetId)
  // Has to be read before the set is added to shownSets, or no address would ever be printed.
  const address = set && !shownSets.has(set.id) ? set.address?.trim() : undefined
  if (set) shownSets.add(set.id)
  // Sorted after the change of case, by the names as they are printed.
  const cast = entitiesOf(document, 'production/resource', entry.resourceIds)
    .filter(({ tagType }) => tagType === 'tag/cast')
    .map(({ content }) => titleCase(content.text))
    .toSorted((a, b) => a.localeCompare(b))
  const color = sceneSluglineColor(sluglineColors, texts, texts)
  const strike = texts.omitted
  const setBox: Box = {
    kind: 'stack',
    boxes: [
      written(texts.set.toUpperCase(), { bold: true, strike }),
      ...(texts.synopsis ? [written(texts.synopsis, { strike })] : []),
      ...(address ? [words(address, { color: ink.muted })] : []),
    ],
  }
  // One cell for each column, in the order of the columns; the two that may be missing are tested
  // as withColumns left them.
  const cells: Cell[] = [
    words(texts.number, { bold: true, align: 'right', strike }),
    ...(has(place, 'Ep.') ? [words(String(texts.episode ?? ''), { align: 'right', strike })] : []),
    written(texts.intExt, { strike, bold: texts.intExt.includes('EXT') }),
    setBox,
    written(texts.timeOfDay, { strike }),
    eighthsBox(texts.eighths, { strike }),
    words(shootTime(texts), { align: 'right', strike }),
    ...(has(place, 'Day') ? [written(texts.scriptDay ?? '')] : []),
    written(cast.join(', '), { strike }),
  ]
  // Without a slugline colour there is no fill. With one, the row gets it thinned, and the first
  // cell keeps it in full as its edge.
  const look = { frame: ink.line, padding, ...(color && { fill: thinned(color) }) }
  return { cells: cells.map((cell, at) => ({ ...cell, ...look, ...(at === 0 && { edge: color }) })) }
}

function bannerRow({ document }: PaperSource, place: Place, id: Id): TableRow[] {
  const banner = entityById(document, 'schedule/banner', id)
  // An id that is neither strip nor banner gives no row instead of an error.
  if (!banner) return []
  const minutes = banner.shootDuration ? durationText(banner.shootDuration) : ''
  // The text runs up to and including Pages, since a banner has none: 6, 1 and 2 of nine columns.
  const cells: Cell[] = [
    { ...written(banner.content.text, { bold: true }), span: place.columns.length - lastColumns(place) - 1 },
    words(minutes, { align: 'right' }),
    { ...words(''), span: lastColumns(place) },
  ]
  return [{ cells: cells.map((cell) => ({ ...cell, frame: ink.line, padding })) }]
}

/** The whole shoot, a line for each scene: all days of a board on which something happens. */
export function oneLinePaper(source: PaperSource, choice: PaperChoice): Section[] {
  const chosen = boardOf(source, choice)
  if (!chosen) return []
  const place = withColumns(source, chosen)
  const { days, dayIds, strips } = place.index
  const rows = dayIds.flatMap((dayId) => {
    const day = days[dayId]!
    // A day without items gets no bar, though it still counts in "Day 1 of 3".
    if (day.itemIds.length === 0) return []
    // New for each day, so an address is printed again on the next day that uses the set.
    const shownSets = new Set<Id>()
    return [
      dayRow(source, place, day),
      ...day.itemIds.flatMap((id) =>
        strips[id] ? [stripRow(source, place, id, shownSets)] : bannerRow(source, place, id),
      ),
    ]
  })
  // Without this, a board of empty days would print a page with nothing but a table head.
  if (rows.length === 0) return []
  const name = boardName(place.board, source.language)
  const head = {
    cells: place.columns.map(({ label, align }) => ({
      ...words(source.language.say(label), align && { align }),
      frame: ink.line,
      padding,
    })),
  }
  return [
    reportPage(
      source,
      { title: 'One Line Schedule', footer: name },
      {
        kind: 'stack',
        boxes: [
          pageTitle(name),
          ...unscheduledNote(source, place),
          { kind: 'table', widths: place.columns.map(({ width }) => width), head: [head], rows },
        ],
      },
    ),
  ]
}

/*
 * Prints the days of a board with their strips as one table on a landscape page. stripBoardPaper
 * settles the columns first and gives the same list to whatever builds rows, so that head, day
 * bars, strips, pauses and banners line up; the strip number is one more cell before that list.
 * Day bars come from dayRow and the other rows from StripRows, and both use wideRow to merge the
 * cells of rows that aren't strips.
 */
import { sceneSluglineColor } from '#domain/analysis'
import { titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  type DayEntry,
  durationText,
  entityById,
  pausesBefore,
  resourceName,
  type StripColumn,
  type StripEntry,
  type StripTexts,
  stripColumns,
  stripTexts,
  workText,
} from '#domain/schedule'
import type { Box, BoxLook, Cell, ColumnWidth, Section, TableRow } from '../pages'
import { dayLabel, type PaperLanguage, type PaperText } from '../paper-language'
import { boardName, boardOf, type PaperChoice, type PaperSource, type PaperView } from '../paper-source'
import { eighthsBox, pausesText, shootTime, unscheduledNote } from './figures'
import { filteredTitle, reportPage } from './frame'
import { ink, sign, signs, thinned, words, written } from './ink'

/** `rest`: what fills the page where no column grows with it. */
type Column = Exclude<StripColumn, 'number'> | 'rest'

interface PaperColumn {
  label?: PaperText
  width: ColumnWidth
  written?: true
  align?: 'right'
}

/** The number stands before them. */
export const columns: Readonly<Record<Column, PaperColumn>> = {
  episode: { label: 'Ep.', width: 24, align: 'right' },
  intExt: { label: 'I/E', width: 30, written: true },
  set: { label: 'Set', width: 162, written: true },
  timeOfDay: { label: 'D/N', width: 69, written: true },
  scriptDay: { label: 'Day', width: 36, written: true },
  synopsis: { label: 'Synopsis', width: { share: 1, least: 150 }, written: true },
  cast: { label: 'Cast', width: 78 },
  shots: { label: 'Shots', width: 36, align: 'right' },
  pages: { label: 'Pages', width: 39, align: 'right' },
  screenTime: { label: 'Screen', width: 42, align: 'right' },
  time: { label: 'Est. time', width: 48, align: 'right' },
  rest: { width: { share: 1, least: 150 } },
}

const usualColumns: readonly Column[] = ['intExt', 'set', 'timeOfDay', 'synopsis', 'cast', 'pages', 'time']
/**
 * Tests own keys only, so that an inherited name such as "toString" doesn't pass for a column.
 */
export const isColumn = (column: string): column is Column => Object.hasOwn(columns, column)

/**
 * Unknown names are dropped. If no column left has a share for its width, 'rest' is added to take
 * up the remaining space: "set" and "cast" become "set", "cast", "rest". The usual columns stand
 * in only for a missing list, not for an empty one.
 */
const columnsOnPaper = (asked: readonly string[] = usualColumns): readonly Column[] => {
  const shown = asked.filter(isColumn)
  return shown.some((column) => typeof columns[column].width === 'object') ? shown : [...shown, 'rest']
}

const padding = [1.875, 3.75] as const
const numberWidth = 36

interface WideRow extends Pick<BoxLook, 'fill' | 'frame' | 'ruleAbove'> {
  first?: Box
  /** Over all columns that don't count anything in this row. */
  wide: Box
  counts: Partial<Record<Column, Box>>
}

/** A row that isn't a strip: it says one thing, and what that comes to. */
function wideRow(shown: readonly Column[], { first, wide, counts, ...look }: WideRow): TableRow {
  const cells: Cell[] = [{ ...(first ?? words('')), ...look, padding }]
  // Points at the cell already in `cells`, so raising its span widens that cell. A count closes
  // it.
  let open: Cell | undefined
  let isSaid = false
  for (const column of shown) {
    const count = counts[column]
    if (count) cells.push({ ...count, ...look, padding })
    else if (open) open.span = open.span! + 1
    else cells.push({ ...(isSaid ? words('') : wide), ...look, padding, span: 1 })
    isSaid ||= !count
    open = count ? undefined : (open ?? cells.at(-1))
  }
  // Keeps a pause with its strip. Day bars and banners set their own value over this one.
  return { cells, staysWithNext: true }
}

function warningOf({ say }: PaperLanguage, { isOverscheduled, unavailableResourceIds: { length } }: DayEntry) {
  const over = isOverscheduled && say('This day is overscheduled.')
  const missing =
    length > 0 && (length === 1 ? say('One resource is unavailable.') : say('%1 resources are unavailable.', length))
  const text = [over, missing].filter(Boolean).join(' ')
  // Where both warnings apply, the look is that of the overscheduled day, and the text has both
  // sentences.
  const look = over ? { outline: signs.over, color: ink.over } : { outline: signs.warning, color: ink.missing }
  return text ? { text, ...look } : undefined
}

const barText = { color: ink.barText }

const gap = 4.5

/** Where the time of day begins, as on screen, if the day's name has room before it. */
function dateAt(shown: readonly Column[]): number {
  // With the usual columns the date begins at 36 + 30 + 162 = 228. Without a time of day the list
  // is empty, and the least value of 105 + 4.5 = 109.5 applies. Columns with a share count as 0,
  // as their width isn't known here.
  const before = shown.slice(0, Math.max(shown.indexOf('timeOfDay'), 0)).map((column) => columns[column].width)
  const end = before.reduce<number>((sum, width) => sum + (typeof width === 'number' ? width : 0), numberWidth)
  return Math.max(end, 105 + gap)
}

/** The day's name begins at the very left. */
function dayBar(
  language: PaperLanguage,
  shown: readonly Column[],
  day: DayEntry,
  notes: readonly Box[],
  counts: WideRow['counts'],
): TableRow {
  const name = words(dayLabel(language, day), { size: 9.75, bold: true, ...barText })
  const date = words(day.date === undefined ? '' : language.date(day.date), barText)
  // There must be one width for each box: the gap is taken off the name's width because it is
  // added again before the date. Of the notes, the last takes what is left, and one before it, the
  // warning sign, gets 10.5.
  const widths = [dateAt(shown) - gap, 105, ...notes.slice(1).map(() => 10.5), { share: 1 }]
  const row = wideRow(shown, {
    wide: { kind: 'columns', widths, gap, boxes: [name, date, ...notes] },
    counts,
    fill: ink.bar,
    frame: ink.bar,
    // Days without strips stand below each other.
    ruleAbove: ink.muted,
  })
  const [, named, ...others] = row.cells
  // The empty number cell is dropped and the next one made wider by one, so that the row still
  // covers the whole table: a span of 5 becomes 6.
  return { ...row, cells: [{ ...named!, span: (named!.span ?? 1) + 1 }, ...others] }
}

/** `hidden`: what its sum has in it without a row of its own. */
function dayRow(language: PaperLanguage, shown: readonly Column[], day: DayEntry, hidden: string): TableRow {
  const warning = warningOf(language, day)
  const notes = warning
    ? [
        sign(warning.outline, 10.5, warning.color),
        words([{ text: warning.text, color: warning.color }, { text: hidden && `  ${hidden}` }], barText),
      ]
    : [words(hidden, barText)]
  // A day without shots gives no count for them, which leaves that column to the merged cells
  // instead of printing a 0.
  const row = dayBar(language, shown, day, notes, {
    ...(day.shots > 0 && { shots: words(String(day.shots), { ...barText, align: 'right' }) }),
    pages: eighthsBox(day.eighths, barText),
    time: words(workText(day), { color: day.isOverscheduled ? ink.over : ink.barText, align: 'right' }),
  })
  // The bar for a day that goes on has no counts, so its sums are printed only once.
  return { ...row, goesOnAs: dayBar(language, shown, day, [words(language.say('continued'), barText)], {}) }
}

const minutesBox = (minutes: number, color: string = ink.text) =>
  words(minutes ? durationText(minutes) : '', { color, align: 'right' })

/**
 * Holds what is the same for all rows of one paper, so that `strip` and `banner` need only the
 * item itself. Both return lists, since a strip may bring pauses along and a banner may yield
 * nothing.
 */
class StripRows {
  constructor(
    private readonly source: PaperSource,
    private readonly view: PaperView,
    private readonly shown: readonly Column[],
  ) {}

  private readonly setName = (id: Id | undefined) => titleCase(resourceName(this.source.document, id) ?? '')

  private pauses(entry: StripEntry, number: string): TableRow[] {
    // Pauses without rows aren't lost: stripBoardPaper then puts them into the day's bar as text.
    if (this.view.hidePauses) return []
    const look = { fill: ink.quiet, frame: ink.line }
    const way = `${this.setName(entry.previousSetId)} -> ${this.setName(entry.mainSetId)}`
    const texts = {
      travel: written(way, { color: ink.muted }),
      setup: words(this.source.language.say('Setup for strip %1', number), { color: ink.muted }),
    }
    // The name of a pause is the key both to its text and to its minutes in the entry's times, so
    // `texts` needs an entry for each kind of pause.
    return pausesBefore(entry).map((pause) =>
      wideRow(this.shown, {
        ...look,
        wide: texts[pause],
        counts: { time: minutesBox(entry.times![pause], ink.muted) },
      }),
    )
  }

  /**
   * Pages and time have boxes of their own here; the other columns take their text from
   * stripColumns, except 'rest', which stays empty. Omitted strips are struck through in all of
   * them.
   */
  private cell(column: Column, texts: StripTexts): Box {
    const { written: isWritten, align } = columns[column]
    const strike = texts.omitted
    if (column === 'pages') return eighthsBox(texts.eighths, { strike })
    if (column === 'time') return words(shootTime(texts), { align, strike })
    // Goes by the text, so a scene that is both inside and outside, such as "INT/EXT", is bold
    // too.
    const bold = column === 'intExt' && texts.intExt.includes('EXT')
    return words(column === 'rest' ? '' : stripColumns[column](texts), { isWritten, align, strike, bold })
  }

  strip(id: Id, entry: StripEntry): TableRow[] {
    const { document, index, sluglineColors } = this.source
    const texts = stripTexts(document, index.scenes, entry, id)
    // With colors hidden this is undefined, and the row has neither fill nor edge. Otherwise the
    // edge gets the full color and the cells a thinned one.
    const color = this.view.hideColors ? undefined : sceneSluglineColor(sluglineColors, texts, texts)
    const look = { frame: ink.line, padding, ...(color && { fill: thinned(color) }) }
    const number = words(texts.number, { bold: true, align: 'right', strike: texts.omitted })
    const cells = this.shown.map((column) => ({ ...this.cell(column, texts), ...look }))
    const row: TableRow = { cells: [{ ...number, ...look, edge: color }, ...cells] }
    return [...this.pauses(entry, texts.number), row]
  }

  banner(id: Id): TableRow[] {
    const banner = entityById(this.source.document, 'schedule/banner', id)
    if (!banner) return []
    const wide = written(banner.content.text, { bold: true })
    const counts = { time: minutesBox(banner.shootDuration ?? 0) }
    // A banner doesn't lead up to the next row, so it may end a page.
    return [{ ...wideRow(this.shown, { wide, counts, frame: ink.line }), staysWithNext: false }]
  }
}

/** The days of a board with their strips, as they are looked at. */
export function stripBoardPaper(source: PaperSource, choice: PaperChoice): Section[] {
  const place = boardOf(source, choice)
  if (!place || place.index.dayIds.length === 0) return []
  const { days, dayIds, strips } = place.index
  // An empty list of ids still makes a set, which leaves the days and banners without any strips.
  // Only a missing list shows all strips.
  const wanted = choice.ids && new Set(choice.ids)
  const shown = columnsOnPaper(choice.view?.columns)
  const rows = new StripRows(source, choice.view ?? {}, shown)
  const body = dayIds.flatMap((id) => {
    const day = days[id]!
    const items = day.itemIds.flatMap((item) => {
      // An item that isn't among the strips is taken for a banner. Banners are kept whichever
      // strips are chosen.
      const strip = strips[item]
      if (!strip) return rows.banner(item)
      return !wanted || wanted.has(item) ? rows.strip(item, strip) : []
    })
    const hidden = choice.view?.hidePauses ? pausesText(source.language, day, place.index) : ''
    // A day with no rows under it must not hold on to the next day's bar.
    return [{ ...dayRow(source.language, shown, day, hidden), staysWithNext: items.length > 0 }, ...items]
  })
  const { say } = source.language
  // The head begins with the number's cell, as the rows and the widths do.
  const head = [
    words(say('Strip'), { align: 'right' }),
    ...shown.map((column) => {
      const { label, align } = columns[column]
      return words(label ? say(label) : '', { align })
    }),
  ]
  const name = boardName(place.board, source.language)
  return [
    reportPage(
      source,
      { title: 'Strip Board', footer: name, filter: choice.filter, isLandscape: true },
      {
        kind: 'stack',
        boxes: [
          filteredTitle(source, name, choice),
          ...unscheduledNote(source, place),
          ...(wanted ? [words(say('Sums are of whole days.'), { color: ink.muted, padding: [3, 0] })] : []),
          {
            kind: 'table',
            widths: [numberWidth, ...shown.map((column) => columns[column].width)],
            head: [{ cells: head.map((box) => ({ ...box, frame: ink.line, padding })) }],
            rows: body,
          },
        ],
      },
    ),
  ]
}

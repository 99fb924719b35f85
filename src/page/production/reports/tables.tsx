/*
 * Describes the three script reports as columns over rows, once for both the screen and the
 * spreadsheet. Each table subscribes to its rows and pairs them with columns, whose `text` gives
 * the plain value and whose `render`, where there is one, gives the richer view. `shownTable`
 * picks a table by its kind and drops hidden columns; `tableCells` turns such a table into rows of
 * plain cells.
 */
import type { ReactNode } from 'react'
import { formatPageLength } from '#domain/layout'
import {
  type CastRow,
  type CsvCell,
  type LocationGroup,
  type LocationScene,
  locationGroups,
  type SceneRow,
} from '#domain/reports'
import type { Subscribe, Translate } from '#page/core'
import { cn, PageLengthCell, type ReportColumn, reportRows } from '#page/kit'
import type { ReportKind } from './types'

/**
 * The label is narrowed to a string because it also heads the column in the spreadsheet, where a
 * React node would be of no use.
 */
interface Column<R> extends Omit<ReportColumn<R>, 'render' | 'label'> {
  label: string
  /** By this it can be left out; the others are always there. */
  key?: string
  text: (row: R) => CsvCell
  /** In place of the text, where it is more than that. */
  render?: (row: R) => ReactNode
}

/** One of the tables, whatever its rows are. */
export interface Report {
  /**
   * The type of the rows is lost here, so columns must stay with the rows they were built for.
   */
  columns: readonly Column<unknown>[]
  rows: readonly unknown[]
}

/**
 * Tailwind finds classes by scanning the source, so these names have to stay whole; put together
 * from pieces at run time, they would have no styles.
 */
const number = 'tw:w-25 tw:text-right tw:tabular-nums'
const count = 'tw:w-[18%] tw:text-right tw:tabular-nums'
const written = 'tw:written'
const soft = 'tw:written tw:text-muted-foreground'

// On a phone a row has several lines.
const whole = 'tw:phone:basis-full'
const grows = 'tw:phone:flex-1'
const labelled =
  'tw:phone:before:mr-1.5 tw:phone:before:text-xs tw:phone:before:text-faint-foreground tw:phone:before:content-[attr(data-label)]'

/**
 * `Column<R>` takes R as a parameter and so isn't assignable to `Column<unknown>`. The cast is
 * made here alone, after the signature has checked that rows and columns share one type.
 */
const tableOf = <R,>(rows: readonly R[], columns: readonly Column<R>[]): Report => ({
  rows,
  columns: columns as unknown as readonly Column<unknown>[],
})

/** The flag that leaves a column out of a report. */
export const columnFlag = (kind: ReportKind, key: string) => ['report-column-hidden', kind, key] as const

/** Of a series: in which script. */
const scriptColumn = (subscribe: Subscribe, translate: Translate, level: number): Column<{ script?: string }>[] =>
  subscribe('series-bible?')
    ? [{ label: translate('reports.script', 'Script'), level, text: ({ script }) => script, cellClassName: written }]
    : []

const scenes = (subscribe: Subscribe, translate: Translate): Report =>
  tableOf<SceneRow>(subscribe('scenes-report'), [
    ...scriptColumn(subscribe, translate, 0),
    {
      key: 'number',
      label: translate('reports.scene-number', 'Scene #'),
      // Inside the arrow `number` is the field of the row; in `className` below it is the constant
      // with the classes.
      text: ({ number }) => number,
      className: number,
    },
    {
      label: translate('reports.heading', 'Scene heading'),
      text: ({ heading }) => heading,
      cellClassName: cn(written, grows),
    },
    {
      key: 'length',
      label: translate('reports.length', 'Length'),
      // The spreadsheet gets the formatted length without padding, and an empty cell where the
      // formatter returns nothing.
      text: ({ lines }) => formatPageLength(lines)?.trim(),
      render: ({ lines }) => <PageLengthCell length={lines} />,
      className: number,
    },
    {
      key: 'location',
      label: translate('reports.location', 'Location'),
      text: ({ location }) => location,
      cellClassName: cn(soft, 'tw:phone:hidden'),
    },
    {
      key: 'characters',
      label: translate('reports.characters', 'Characters'),
      // All names go into a single cell, such as "INES, QUILL".
      text: ({ characters }) => characters.join(', '),
      render: ({ characters }) => (
        <div className="tw:no-scrollbar tw:overflow-x-auto tw:text-ellipsis" title={characters.join(', ')}>
          {characters.join(', ')}
        </div>
      ),
      cellClassName: cn(soft, whole),
    },
  ])

/** A name, and behind it how often there is one. */
const Counted = ({ name, count, className }: { name: string; count: string; className?: string }) => (
  <>
    <span className={className}>{name}</span> <span className="tw:text-faint-foreground">({count})</span>
  </>
)

type Side = LocationGroup['children'][number]

function locations(subscribe: Subscribe, translate: Translate): Report {
  // One has its own wording, as the plural can't be made from it by number alone: 1 gives "1
  // occurrence", 3 gives "3 occurrences".
  const occurrences = ({ count }: LocationGroup) =>
    count === 1
      ? translate('reports.occurrence', '1 occurrence')
      : translate('reports.occurrences', '%1 occurrences', [count])
  const groups: Column<LocationGroup>[] = [
    {
      label: translate('reports.by-location', 'Occurrences by location'),
      text: (group) => `${group.name} (${occurrences(group)})`,
      render: (group) => <Counted name={group.name} count={occurrences(group)} className="tw:written tw:font-bold" />,
      cellClassName: whole,
    },
  ]
  // The levels follow the nesting of the rows: groups have none, their children 1, and the scenes
  // below 2. A column added here needs the level of the rows it reads.
  const sides: Column<Side>[] = [
    {
      label: translate('reports.int-ext', 'INT/EXT'),
      level: 1,
      // A side without a name would leave a blank in front: with a count of 2, " (2)" is trimmed
      // to "(2)".
      text: ({ name, count }) => `${name} (${count})`.trim(),
      render: ({ name, count }) => <Counted name={name} count={String(count)} />,
      className: 'tw:w-25',
      cellClassName: whole,
    },
  ]
  const scenes: Column<LocationScene>[] = [
    ...scriptColumn(subscribe, translate, 2),
    {
      key: 'location',
      label: translate('reports.location', 'Location'),
      level: 2,
      text: ({ location }) => location,
      className: 'tw:w-[18%]',
      cellClassName: cn(soft, 'tw:phone:hidden'),
    },
    {
      label: translate('reports.scene-intro', 'Scene intro'),
      level: 2,
      text: ({ heading }) => heading,
      cellClassName: cn(written, grows),
    },
    {
      key: 'page',
      label: translate('reports.page', 'Page'),
      level: 2,
      text: ({ page }) => page,
      className: number,
      cellClassName: labelled,
    },
    {
      key: 'number',
      label: translate('reports.scene-number', 'Scene #'),
      level: 2,
      text: ({ number }) => number,
      className: number,
      cellClassName: labelled,
    },
  ]
  // Three types of rows stand in one list, which the single row type of `tableOf` can't express.
  // The `never` switches the check off, so the compiler won't notice a column whose level doesn't
  // fit its row type.
  return tableOf<unknown>(locationGroups(subscribe('locations-report')), [...groups, ...sides, ...scenes] as never)
}

/**
 * Starts from 0, so no rows give 0 rather than an error.
 */
const sum = (rows: readonly CastRow[], of: 'lines' | 'words') => rows.reduce((total, row) => total + row[of], 0)

const cast = (subscribe: Subscribe, translate: Translate): Report =>
  tableOf<CastRow>(subscribe('cast-report'), [
    {
      label: translate('reports.character', 'Character'),
      text: ({ name }) => name,
      cellClassName: cn(written, whole),
    },
    {
      key: 'lines',
      label: translate('reports.lines', 'Lines'),
      text: ({ lines }) => lines,
      // Adds up the rows it is handed, not the whole report, so it also holds for a part of them.
      count: (rows) => sum(rows, 'lines'),
      className: count,
      cellClassName: labelled,
    },
    {
      key: 'words',
      label: translate('reports.words', 'Words'),
      text: ({ words }) => words,
      count: (rows) => sum(rows, 'words'),
      className: count,
      cellClassName: labelled,
    },
    {
      key: 'speaking',
      label: translate('reports.speaking-scenes', 'Speaking Scenes'),
      text: ({ speakingScenes }) => speakingScenes,
      className: count,
      cellClassName: labelled,
    },
    {
      key: 'scenes',
      label: translate('reports.total-scenes', 'Total Scenes'),
      text: ({ scenes }) => scenes,
      className: count,
      cellClassName: labelled,
    },
  ])

/**
 * The record type demands a name for each kind, so a new kind of report won't compile without one
 * here and in `tables`.
 */
export const reportNames = (translate: Translate): Record<ReportKind, string> => ({
  scenes: translate('reports.scenes', 'Scenes report'),
  locations: translate('reports.locations', 'Locations report'),
  cast: translate('reports.cast', 'Cast report'),
})

/** A report with all its columns. */
export const tables: Record<ReportKind, (subscribe: Subscribe, translate: Translate) => Report> = {
  scenes,
  locations,
  cast,
}

/** A report as it is shown, and as it leaves: without the columns that somebody has left out. */
export function shownTable(kind: ReportKind, subscribe: Subscribe, translate: Translate): Report {
  const { columns, rows } = tables[kind](subscribe, translate)
  // Only a flag that is exactly true hides a column, so one that was never set leaves it shown.
  // The kind is part of the flag: hiding "words" in the cast report touches no other table.
  const isShown = ({ key }: Column<unknown>) =>
    key === undefined || subscribe('ui-flag-open?', columnFlag(kind, key)) !== true
  return { rows, columns: columns.filter(isShown) }
}

/** The table as a spreadsheet gets it: its head, and what stands in each row. */
export function tableCells({ columns, rows }: Report): CsvCell[][] {
  // `render` comes after the spread and so replaces the column's own. The cells then hold plain
  // values instead of React nodes, which is what makes the cast below hold.
  const texts = columns.map(({ text, ...column }) => ({ ...column, render: text }))
  const cells = reportRows({ columns: texts, joinChildRows: true }, rows).map((row) => row.cells as CsvCell[])
  // The head is taken from the same columns in the same order, so it lines up with the cells. With
  // "words" hidden, a cast report starts with Character, Lines, Speaking Scenes, Total Scenes.
  return [columns.map(({ label }) => label), ...cells]
}

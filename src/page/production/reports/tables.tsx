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
import { PageLengthCell, type ReportColumn, reportRows } from '#page/kit'
import type { ReportKind } from './types'

interface Column<R> extends Omit<ReportColumn<R>, 'render' | 'label'> {
  label: string
  text: (row: R) => CsvCell
  /** In place of the text, where it is more than that. */
  render?: (row: R) => ReactNode
}

/** One of the tables, whatever its rows are. */
export interface Report {
  columns: readonly Column<unknown>[]
  rows: readonly unknown[]
}

const number = 'tw:w-25 tw:text-right tw:tabular-nums'
const count = 'tw:w-[18%] tw:text-right tw:tabular-nums'
const written = 'tw:written'
const soft = 'tw:written tw:text-muted-foreground'

const tableOf = <R,>(rows: readonly R[], columns: readonly Column<R>[]): Report => ({
  rows,
  columns: columns as unknown as readonly Column<unknown>[],
})

/** Of a series: in which script. */
const scriptColumn = (subscribe: Subscribe, translate: Translate, level: number): Column<{ script?: string }>[] =>
  subscribe('series-bible?')
    ? [{ label: translate('reports.script', 'Script'), level, text: ({ script }) => script, cellClassName: written }]
    : []

const scenes = (subscribe: Subscribe, translate: Translate): Report =>
  tableOf<SceneRow>(subscribe('scenes-report'), [
    ...scriptColumn(subscribe, translate, 0),
    { label: translate('reports.scene-number', 'Scene #'), text: ({ number }) => number, className: number },
    { label: translate('reports.heading', 'Scene heading'), text: ({ heading }) => heading, cellClassName: written },
    {
      label: translate('reports.length', 'Length'),
      text: ({ lines }) => formatPageLength(lines)?.trim(),
      render: ({ lines }) => <PageLengthCell length={lines} />,
      className: number,
    },
    { label: translate('reports.location', 'Location'), text: ({ location }) => location, cellClassName: soft },
    {
      label: translate('reports.characters', 'Characters'),
      text: ({ characters }) => characters.join(', '),
      render: ({ characters }) => (
        <div className="tw:no-scrollbar tw:overflow-x-auto tw:text-ellipsis" title={characters.join(', ')}>
          {characters.join(', ')}
        </div>
      ),
      cellClassName: soft,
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
  const occurrences = ({ count }: LocationGroup) =>
    count === 1
      ? translate('reports.occurrence', '1 Occurrence')
      : translate('reports.occurrences', '%1 Occurrences', [count])
  const groups: Column<LocationGroup>[] = [
    {
      label: translate('reports.by-location', 'Occurrences by location'),
      text: (group) => `${group.name} (${occurrences(group)})`,
      render: (group) => <Counted name={group.name} count={occurrences(group)} className="tw:written tw:font-bold" />,
    },
  ]
  const sides: Column<Side>[] = [
    {
      label: translate('reports.int-ext', 'INT/EXT'),
      level: 1,
      text: ({ name, count }) => `${name} (${count})`.trim(),
      render: ({ name, count }) => <Counted name={name} count={String(count)} />,
      className: 'tw:w-25',
    },
  ]
  const scenes: Column<LocationScene>[] = [
    ...scriptColumn(subscribe, translate, 2),
    {
      label: translate('reports.location', 'Location'),
      level: 2,
      text: ({ location }) => location,
      className: 'tw:w-[18%]',
      cellClassName: soft,
    },
    {
      label: translate('reports.scene-intro', 'Scene intro'),
      level: 2,
      text: ({ heading }) => heading,
      cellClassName: written,
    },
    { label: translate('reports.page', 'Page'), level: 2, text: ({ page }) => page, className: number },
    {
      label: translate('reports.scene-number', 'Scene #'),
      level: 2,
      text: ({ number }) => number,
      className: number,
    },
  ]
  return tableOf<unknown>(locationGroups(subscribe('locations-report')), [...groups, ...sides, ...scenes] as never)
}

const sum = (rows: readonly CastRow[], of: 'lines' | 'words') => rows.reduce((total, row) => total + row[of], 0)

const cast = (subscribe: Subscribe, translate: Translate): Report =>
  tableOf<CastRow>(subscribe('cast-report'), [
    { label: translate('reports.character', 'Character'), text: ({ name }) => name, cellClassName: written },
    {
      label: translate('reports.lines', 'Lines'),
      text: ({ lines }) => lines,
      count: (rows) => sum(rows, 'lines'),
      className: count,
    },
    {
      label: translate('reports.words', 'Words'),
      text: ({ words }) => words,
      count: (rows) => sum(rows, 'words'),
      className: count,
    },
    {
      label: translate('reports.speaking-scenes', 'Speaking Scenes'),
      text: ({ speakingScenes }) => speakingScenes,
      className: count,
    },
    { label: translate('reports.total-scenes', 'Total Scenes'), text: ({ scenes }) => scenes, className: count },
  ])

export const reportNames = (translate: Translate): Record<ReportKind, string> => ({
  scenes: translate('reports.scenes', 'Scenes report'),
  locations: translate('reports.locations', 'Locations report'),
  cast: translate('reports.cast', 'Cast report'),
})

export const tables: Record<ReportKind, (subscribe: Subscribe, translate: Translate) => Report> = {
  scenes,
  locations,
  cast,
}

/** The table as a spreadsheet gets it: its head, and what stands in each row. */
export function tableCells({ columns, rows }: Report): CsvCell[][] {
  const texts = columns.map(({ text, ...column }) => ({ ...column, render: text }))
  const cells = reportRows({ columns: texts, joinChildRows: true }, rows).map((row) => row.cells as CsvCell[])
  return [columns.map(({ label }) => label), ...cells]
}

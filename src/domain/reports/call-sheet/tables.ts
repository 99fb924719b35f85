import type { Day, Id } from '#domain/ids'
import type { CallTime } from '#domain/schedule'
import type { ColumnWidth } from '../pages'
import type { PaperText } from '../paper-language'
import type { CallSheetDay, CastRow, CrewRow, SceneRow } from './day'
import type { FirstScene } from './late-calls'
import type { TableKey } from './widgets'

/** Where what is typed into a cell goes. */
export type TypedPlace =
  | { in: 'layout'; id: Id; path: readonly string[] }
  /** A field of something in the schedule. */
  | {
      in: 'schedule'
      id: Id
      path: readonly string[]
      holds?: 'rich-text' | 'time' | 'degrees'
      /** Of a day whose sky it is: that stays with its date. */
      date?: Day
    }

export interface TableColumn {
  key: string
  /** A number has none. */
  header?: PaperText
  width: ColumnWidth
  /** Codes and times stand in the middle, what people wrote in the typewriter's face. */
  look: 'code' | 'time' | 'light-time' | 'written' | 'names' | 'plain' | 'group'
}

export interface PresetCell {
  text: string
  place?: TypedPlace
  /** What this time has to come before. */
  firstScene?: FirstScene
  isAway?: boolean
}

export interface PresetRow {
  id: Id
  /** By column. */
  cells: Readonly<Record<string, PresetCell>>
}

interface PresetTable {
  title: PaperText
  columns: readonly TableColumn[]
  rows: (day: CallSheetDay) => readonly PresetRow[]
}

const column = (
  key: string,
  header: PaperText | undefined,
  width: number | [share: number],
  look: TableColumn['look'],
): TableColumn => ({
  key,
  header,
  look,
  width: typeof width === 'number' ? width * 0.75 : { share: width[0] },
})

/** The number of an episode tells scenes apart where there are several. */
export const columnsFor = ({ columns }: PresetTable, day: CallSheetDay | undefined): readonly TableColumn[] =>
  day?.hasSeveralScripts ? columns : columns.filter(({ key }) => key !== 'episode')

/** Names stand on about so many lines, as long as the columns beside them keep enough room. */
const linesOfNames = 4
const mostForNames = 200
const letterWidth = 6

/** Scenes with many people would fill a page each. Today's and tomorrow's stand alike. */
export function widthOf({ look, width }: TableColumn, day: CallSheetDay | undefined): ColumnWidth {
  if (look !== 'names' || typeof width === 'number' || !day) return width
  const longest = Math.max(0, ...[...day.scenes, ...day.advance].map(({ cast }) => cast.length))
  return { share: Math.max(width.share, Math.min(mostForNames, (longest * letterWidth) / linesOfNames)) }
}

const plain = (cells: Readonly<Record<string, string | number | undefined>>): Record<string, PresetCell> =>
  Object.fromEntries(Object.entries(cells).map(([key, value]) => [key, { text: String(value ?? '') }]))

const sceneColumns = [
  column('scene', undefined, 34, 'code'),
  column('episode', 'Ep.', 26, 'code'),
  column('time', 'Time', 52, 'time'),
  column('location', 'Location', [218], 'written'),
  column('cast', 'Cast', [147], 'names'),
  column('synopsis', 'Synopsis', [295], 'written'),
]

const sceneRows = (scenes: readonly SceneRow[]): PresetRow[] =>
  scenes.map(({ id, episode, scene, time, location, cast, synopsis }) => ({
    id,
    cells: {
      ...plain({ episode, scene, time, location, cast }),
      synopsis: { text: synopsis, place: { in: 'schedule', id, path: ['notes'], holds: 'rich-text' } },
    },
  }))

/** When somebody has to be there on the day. */
const timeCell = (
  dayId: Id,
  { id: resourceId, firstScene, isAway }: CastRow | CrewRow,
  key: CallTime,
  text = '',
): PresetCell => ({
  text,
  firstScene,
  ...(key === 'call' && { isAway }),
  place: { in: 'schedule', id: dayId, path: ['callTimes', resourceId, key] },
})

/** The tables that the schedule fills, as wide as they are on a page 736 wide. */
export const presetTables: Readonly<Record<TableKey, PresetTable>> = {
  talents: {
    title: 'Cast',
    columns: [
      column('number', undefined, 25, 'code'),
      column('name', 'Name', [80], 'plain'),
      column('role', 'Role', [80], 'written'),
      column('status', 'Status', [37], 'code'),
      column('pu', 'PU', [74], 'light-time'),
      column('hmw', 'H/M/W', [74], 'light-time'),
      column('blk-rhs', 'BLK/RHS', [74], 'light-time'),
      column('call', 'Call', [74], 'time'),
      column('remarks', 'Remarks', [218], 'written'),
    ],
    rows: ({ dayId, cast }) =>
      cast.map((row) => {
        const { id, number, name, role, status, remarks = '' } = row
        const time = (key: CallTime) => timeCell(dayId, row, key, row[key])
        return {
          id,
          cells: {
            ...plain({ number, name, role, status }),
            pu: time('pu'),
            hmw: time('hmw'),
            'blk-rhs': time('blkRhs'),
            call: time('call'),
            remarks: { text: remarks, place: { in: 'schedule', id, path: ['remarks'], holds: 'rich-text' } },
          },
        }
      }),
  },
  crew: {
    title: 'Crew',
    columns: [
      column('department', 'Department', [72], 'group'),
      column('role', 'Role', [126], 'plain'),
      column('name', 'Name', [120], 'plain'),
      column('call', 'Call', 40, 'time'),
    ],
    rows: ({ dayId, crew }) =>
      crew.map((row) => {
        const { id, department, role, name, call } = row
        return { id, cells: { ...plain({ department, role, name }), call: timeCell(dayId, row, 'call', call) } }
      }),
  },
  schedule: { title: 'Schedule', columns: sceneColumns, rows: ({ scenes }) => sceneRows(scenes) },
  'advance-schedule': {
    title: 'Advance schedule',
    columns: sceneColumns,
    rows: ({ advance }) => sceneRows(advance),
  },
  background: {
    title: 'Background',
    columns: [
      column('category', 'Category', [200], 'written'),
      column('quantity', 'Qty', 32, 'code'),
      column('arrive', 'Arrive', 52, 'light-time'),
      column('ready', 'Rdy @', 52, 'time'),
    ],
    rows: ({ background }) =>
      background.map(({ id, category, quantity }) => ({
        id,
        cells: plain({ category, quantity, arrive: '', ready: '' }),
      })),
  },
}

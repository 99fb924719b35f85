/*
 * Holds the catalogue of what can be put on a call sheet, where an entry joins an icon and a
 * toolbox tab with a function that makes the piece. The toolbox filters the entries by tab, shows
 * them under their translated names, and calls the function when a tile is clicked. The keys of
 * the catalogue are also the type of a tile, so the catalogue and the names can't drift apart
 * unnoticed. The settings take their names from the same table, except for tables, rows and
 * columns.
 */
import {
  column,
  columns,
  customTable,
  type Piece,
  page,
  presetTable,
  type TableKey,
  type WidgetName,
  widget,
} from '#domain/reports/call-sheet'
import type { Translate } from '#page/core'
import type { IconId } from '#page/kit'
import type { ToolboxTab } from './types'

export const widgetKind = 'call-sheet-widget'
export const tileKind = 'call-sheet-tile'

/**
 * A tile has one home tab. 'all' is left out because it is no home but the choice that shows every
 * tile.
 */
interface Tile {
  icon: IconId
  tab: Exclude<ToolboxTab, 'all'>
  /**
   * Runs when the tile is added, not when the catalogue is built. The toolbox then selects the
   * piece by its id.
   */
  make: () => Piece
}

const single = (name: WidgetName, icon: IconId): Tile => ({ icon, tab: 'widgets', make: () => widget(name) })

const table = (key: TableKey, icon: IconId): Tile => ({
  icon,
  tab: 'tables',
  make: () => presetTable(key),
})

/** What can be put on a page, in the order of the toolbox. */
export const tiles = {
  ProjectTitle: single('ProjectTitle', 'phosphor/text-h-one'),
  DayLabel: single('DayLabel', 'phosphor/calendar-blank'),
  ShootingDate: single('ShootingDate', 'phosphor/calendar-check'),
  CrewCall: single('CrewCall', 'phosphor/clock'),
  Weather: single('Weather', 'phosphor/cloud-sun'),
  KeyContacts: single('KeyContacts', 'phosphor/phone'),
  DayNotes: single('DayNotes', 'phosphor/note'),
  DepartmentNotes: single('DepartmentNotes', 'phosphor/notepad'),
  Callout: single('Callout', 'phosphor/warning'),
  Text: single('Text', 'phosphor/text-t'),
  Image: single('Image', 'phosphor/image-square'),
  CustomTable: {
    icon: 'phosphor/table',
    tab: 'tables',
    make: () => customTable([['', '', '']]),
  },
  schedule: table('schedule', 'phosphor/film-slate'),
  'advance-schedule': table('advance-schedule', 'phosphor/fast-forward'),
  talents: table('talents', 'phosphor/user'),
  background: table('background', 'phosphor/users-three'),
  crew: table('crew', 'phosphor/wrench'),
  Spacer: { icon: 'phosphor/arrows-vertical', tab: 'layout', make: () => widget('Spacer') },
  TwoColumn: { icon: 'phosphor/columns', tab: 'layout', make: () => columns(column(), column()) },
  ThreeColumn: {
    icon: 'phosphor/square-split-horizontal',
    tab: 'layout',
    make: () => columns(column(), column(), column()),
  },
  SheetPage: { icon: 'phosphor/file', tab: 'layout', make: () => page() },
} satisfies Record<string, Tile>

/**
 * The catalogue is checked with "satisfies", which keeps its literal keys. A new tile therefore
 * fails to compile until tileNames has a name for it.
 */
export type TileKey = keyof typeof tiles

/**
 * Object.keys is typed as plain strings, hence the cast. None of the keys looks like a whole
 * number, so they come in the order in which they are written above.
 */
export const tileKeys = Object.keys(tiles) as TileKey[]

export const tileNames = (translate: Translate): Record<TileKey, string> => ({
  ProjectTitle: translate('call-sheet.project-title', 'Project title'),
  DayLabel: translate('call-sheet.day-label', 'Day label'),
  ShootingDate: translate('call-sheet.shooting-date', 'Shooting date'),
  CrewCall: translate('call-sheet.crew-call', 'Crew call'),
  Weather: translate('call-sheet.weather', 'Weather'),
  KeyContacts: translate('call-sheet.key-contacts', 'Key contacts'),
  DayNotes: translate('call-sheet.day-notes', 'Day notes'),
  DepartmentNotes: translate('call-sheet.department-notes', 'Department notes'),
  Callout: translate('call-sheet.callout', 'Callout'),
  Text: translate('call-sheet.text', 'Text'),
  Image: translate('call-sheet.image', 'Image'),
  CustomTable: translate('call-sheet.custom-table', 'Custom table'),
  schedule: translate('call-sheet.schedule', 'Schedule'),
  'advance-schedule': translate('call-sheet.advance-schedule', 'Advance schedule'),
  talents: translate('call-sheet.cast', 'Cast'),
  background: translate('call-sheet.background', 'Background'),
  crew: translate('call-sheet.crew', 'Crew'),
  Spacer: translate('call-sheet.spacer', 'Spacer'),
  TwoColumn: translate('call-sheet.two-columns', 'Two columns'),
  ThreeColumn: translate('call-sheet.three-columns', 'Three columns'),
  SheetPage: translate('call-sheet.page', 'Page'),
})

/** What the settings call a widget. */
export function widgetName(translate: Translate, name: WidgetName): string {
  // Has to come before the lookup: CustomTable has a tile of its own called "Custom table", but is
  // simply "Table" here.
  if (name === 'Table' || name === 'CustomTable') return translate('call-sheet.table', 'Table')
  if (name === 'TableRow' || name === 'CustomTableRow') return translate('call-sheet.row', 'Row')
  if (name === 'Column') return translate('call-sheet.column', 'Column')
  // The cast lets through widget names that have no tile. For these the lookup finds nothing and
  // the name is an empty text.
  return tileNames(translate)[name as TileKey] ?? ''
}

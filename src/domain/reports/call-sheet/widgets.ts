import type { Id } from '#domain/ids'

/** What a call sheet is put together from. */
export const widgetNames = [
  'PageRoot',
  'SheetPage',
  'TwoColumn',
  'ThreeColumn',
  'Column',
  'Spacer',
  'ProjectTitle',
  'DayLabel',
  'ShootingDate',
  'CrewCall',
  'Weather',
  'KeyContacts',
  'DayNotes',
  'DepartmentNotes',
  'Callout',
  'Text',
  'Image',
  'Table',
  'TableBody',
  'TableRow',
  'CustomTable',
  'CustomTableBody',
  'CustomTableRow',
] as const

export type WidgetName = (typeof widgetNames)[number]

/** What can stand on a page or in a column. */
const blocks: readonly WidgetName[] = [
  'TwoColumn',
  'ThreeColumn',
  'Spacer',
  'ProjectTitle',
  'DayLabel',
  'ShootingDate',
  'CrewCall',
  'Weather',
  'KeyContacts',
  'DayNotes',
  'DepartmentNotes',
  'Callout',
  'Text',
  'Image',
  'Table',
  'CustomTable',
]

/** What a widget may hold; those that aren't named hold nothing. */
const contents: Partial<Record<WidgetName, readonly WidgetName[]>> = {
  PageRoot: ['SheetPage'],
  SheetPage: blocks,
  Column: blocks,
  TwoColumn: ['Column'],
  ThreeColumn: ['Column'],
  Table: ['TableBody'],
  TableBody: ['TableRow'],
  CustomTableBody: ['CustomTableRow'],
}

export const canHold = (parent: WidgetName, child: WidgetName): boolean => contents[parent]?.includes(child) === true

/** People drop things there and move them about. */
export const isCanvas = (name: WidgetName): boolean =>
  ['PageRoot', 'SheetPage', 'Column'].includes(name) || isBody(name)

export const isBody = (name: WidgetName): boolean => name === 'TableBody' || name === 'CustomTableBody'

/** The place that a custom table keeps for its rows. */
export const customTableBody = 'custom-table-body'

export type Align = 'left' | 'center' | 'right'

/** Only what differs from the widget's usual style. */
export interface TextStyle {
  align?: Align
  'font-weight'?: 'semibold' | 'bold' | 'normal'
  i?: boolean
  u?: boolean
  /** The name of a palette colour. */
  color?: string
  /** 1 is 16. */
  'font-size'?: number
}

/** What people made of a widget, as it is stored. It may have come from anybody: `custom.ts` reads it. */
export type Custom = Readonly<Record<string, unknown>>

export interface WidgetProps {
  'data-key'?: TableKey
  'item-id'?: Id
  customized?: boolean
  custom?: Custom
}

const tableKeys = ['talents', 'crew', 'schedule', 'advance-schedule', 'background'] as const
export type TableKey = (typeof tableKeys)[number]

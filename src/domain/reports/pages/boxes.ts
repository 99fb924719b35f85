import type { Id } from '#domain/ids'
import type { Run, SignOutline } from '#domain/layout'

/** How every box can look. All measures are in points, colours are "#rrggbb". */
export interface BoxLook {
  /** Where it came to lie is told with the pages: once for each page that it reaches. */
  id?: Id
  /** At all sides, or above and below, then left and right. */
  padding?: number | readonly [vertical: number, horizontal: number]
  fill?: string
  frame?: string
  ruleAbove?: string
  ruleBelow?: string
  /** A bar along its left side. */
  edge?: string
}

/** How boxes keep together where a page ends. */
interface BoxBreaks {
  /** Goes on the next page rather than being cut, unless it is longer than a page. */
  isWhole?: boolean
  /** Never ends a page: a heading, the day above its strips. */
  staysWithNext?: boolean
}

export interface TextBox extends BoxLook, BoxBreaks {
  kind: 'text'
  runs: readonly Run[]
  size: number
  /** From one line to the next. */
  leading: number
  /** What people wrote stands in the typewriter's face, all else in Public Sans. */
  isWritten?: boolean
  align?: 'left' | 'center' | 'right'
  /** What doesn't fit on so many lines is cut with "…". */
  mostLines?: number
}

/** Below each other. */
export interface StackBox extends BoxLook, BoxBreaks {
  kind: 'stack'
  boxes: readonly Box[]
  gap?: number
}

/** So many points, or a share of the room that is left; `least` is what it can't do without. */
export type ColumnWidth = number | { share: number; least?: number }

/** Beside each other. Each goes on on the next page by itself. Without `widths` all are equal. */
export interface ColumnsBox extends BoxLook, BoxBreaks {
  kind: 'columns'
  boxes: readonly Box[]
  widths?: readonly ColumnWidth[]
  gap?: number
}

/** Any box, over one or more of the table's columns. It is as high as its row. */
export type Cell = Box & { span?: number }

export interface TableRow {
  cells: readonly Cell[]
  staysWithNext?: boolean
  /** Says whose rows these are, where they go on on another page. Holds until the next row that has one. */
  goesOnAs?: TableRow
}

/** Goes on on the next page with its head. One that is wider than its place is drawn smaller as a whole. */
export interface TableBox extends BoxLook, BoxBreaks {
  kind: 'table'
  widths: readonly ColumnWidth[]
  head: readonly TableRow[]
  rows: readonly TableRow[]
}

/** An uploaded picture, as large as fits, or a sign, which is square. */
export interface PictureBox extends BoxLook, BoxBreaks {
  kind: 'picture'
  height: number
  picture: { scriptId: Id; imageKey: string } | { outline: SignOutline; color: string }
}

export type Box = TextBox | StackBox | ColumnsBox | TableBox | PictureBox

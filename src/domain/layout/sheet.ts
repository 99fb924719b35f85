/*
 * Paper that isn't a script: every text, box and picture has its place on it. The page draws these sheets, and `print`
 * writes them into a PDF. Reports and call sheets are made of five kinds of box (`domain/reports/pages`), which
 * `layOutPages` puts on such sheets. A paper of the schedule is an entry of `papers` (`domain/reports/papers`), which the
 * server prints, and one of the page's table `schedulePapers`, which brings it into the export dialog.
 */

import type { Id } from '#domain/ids'

export interface TextStyle {
  bold?: boolean
  italic?: boolean
  underline?: boolean
  strike?: boolean
  /** "#rrggbb", as all colours on paper. */
  color?: string
  background?: string
  link?: string
  /** Small and high, as the numbers of footnotes are. */
  raised?: boolean
  /** Figures before and behind a stroke are small: eighths of a page. */
  fraction?: boolean
}

export interface Run extends TextStyle {
  text: string
}

/** A line of text that stands where it is put; nothing breaks or moves it. In points from the sheet's upper left. */
export interface PlacedText {
  x: number
  /** Upper edge of the line. */
  y: number
  /** Height of the type; a typewriter's letters are 0.6 times as wide. */
  size: number
  runs: readonly Run[]
  /** One whose letters differ in width, where that isn't the typeface of the whole file. */
  typeface?: 'Inter' | 'Public Sans'
  /** Arabic and Hebrew: `x` is where the line begins, at its right end. */
  fromTheRight?: boolean
}

/** How far below its upper edge a line of type stands, in relation to its height. */
export const textBaseline = (typeface: PlacedText['typeface']): number => (typeface ? 0.86 : 0.78)

/** A colour behind text, a bar, a rule, a frame. */
export interface PlacedBox {
  x: number
  y: number
  width: number
  height: number
  fill?: string
  border?: string
  isTicked?: boolean
}

/** An uploaded picture, in the middle of its place and as large as fits. */
export interface PlacedPicture {
  x: number
  y: number
  width: number
  height: number
  scriptId: Id
  imageKey: string
}

/** The outline of a sign as SVG writes paths, drawn in a square of this size. */
export interface SignOutline {
  path: string
  square: number
}

/** A small drawing in one colour: a mark, an arrow, a cloud. */
export interface PlacedSign {
  x: number
  y: number
  size: number
  outline: SignOutline
  color: string
}

/** A page on which everything has its place: to be drawn on a screen or written into a file, never to be laid out again. */
export interface Sheet {
  width: number
  height: number
  /** In the order in which they are read and copied. */
  texts: PlacedText[]
  /** Behind the texts. */
  boxes: PlacedBox[]
  pictures: PlacedPicture[]
  signs: PlacedSign[]
}

export const emptySheet = ({ width, height }: Pick<Sheet, 'width' | 'height'>): Sheet => ({
  width,
  height,
  texts: [],
  boxes: [],
  pictures: [],
  signs: [],
})

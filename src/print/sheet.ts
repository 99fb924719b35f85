/** Sizes of the typewriter's grid, in points. */
export const character = 7.2
export const line = 12

export { type PaperSize, papers } from '#domain/layout'

export interface TextStyle {
  bold?: boolean | undefined
  italic?: boolean | undefined
  underline?: boolean | undefined
  strike?: boolean | undefined
  /** "#rrggbb", as is the background. */
  color?: string | undefined
  background?: string | undefined
  link?: string | undefined
  /** Small and high, as the numbers of footnotes are. */
  raised?: boolean | undefined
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
  /** Arabic and Hebrew: `x` is where the line begins, at its right end. */
  fromTheRight?: boolean
}

export interface PlacedImage {
  x: number
  y: number
  width: number
  height: number
  content: Uint8Array
}

/** Behind the lines of whom the pages are for. */
export const shadeColor = '#f0f2f6'

/** A bar beside the text or a shade behind it, the line above footnotes, a box to tick, or the frame of a picture that is missing. */
export interface PlacedShape {
  kind: 'bar' | 'rule' | 'alternate-bar' | 'shade' | 'frame' | 'box' | 'ticked-box'
  x: number
  y: number
  width: number
  height: number
}

export interface Sheet {
  texts: PlacedText[]
  images: PlacedImage[]
  shapes: PlacedShape[]
}

export const emptySheet = (): Sheet => ({ texts: [], images: [], shapes: [] })

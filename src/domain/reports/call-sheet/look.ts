import { paletteColor } from '#domain/document'
import type { Box, TextBox } from '../pages'
import { baseSize, type CompleteStyle } from './custom'

/** The sheet is drawn at 96 to the inch, as screens count, and paper at 72. */
export const px = 0.75

export const inks = { text: '#1b1e21', muted: '#495057', faint: '#5b6269', none: '#ced4da', paper: '#ffffff' } as const

/** Hairlines part what people write on with a pen. */
export const hairline = '#d3d3d4'
export const headFill = '#f2f2f3'

export interface TypeLook extends Partial<Omit<TextBox, 'kind' | 'runs' | 'size' | 'leading'>> {
  size?: number
  leading?: number
  bold?: boolean
  italic?: boolean
  underline?: boolean
  color?: string
}

/** A text in the small print of the sheet. */
export function type(text: string, look: TypeLook = {}): TextBox {
  const { size = 10, leading = size * 1.3, bold, italic, underline, color = inks.text, ...box } = look
  return {
    kind: 'text',
    runs: [{ text, bold, italic, underline, color }],
    size: size * px,
    leading: leading * px,
    ...box,
  }
}

/** How a text looks that has a style of its own. */
export function styled({ align, weight, size, color, italic, underline }: CompleteStyle): TypeLook {
  const pixels = size * baseSize
  return {
    align,
    bold: weight !== 'normal',
    italic,
    underline,
    color: color && paletteColor(color, 80),
    size: pixels,
    leading: Math.round(pixels * (pixels > 40 ? 1 : 1.25)),
  }
}

export const heading = (text: string): TextBox => type(text, { size: 12, leading: 20, bold: true, staysWithNext: true })

export const stack = (boxes: readonly (Box | undefined)[], gap = 0): Box => ({
  kind: 'stack',
  boxes: boxes.filter((box) => box !== undefined),
  gap: gap * px,
})

export const bar = (height: number, fill: string): Box => ({
  kind: 'stack',
  boxes: [],
  fill,
  padding: [(height * px) / 2, 0],
})

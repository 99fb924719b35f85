import { type DocumentFormat, type ElementFormat, effectiveFormat, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'

export interface TypeStyle {
  family: string
  size: number
  bold: boolean
  italic: boolean
}

/** How far a text moves the pen, and how far its ink reaches to the right; both in pixels. */
export type MeasureText = (text: string, style: TypeStyle) => { advance: number; right: number }

/** What the editor knows about the window and the typeface before a document is laid out on screen. */
export interface MeasureOptions {
  /** Characters in a line where lines reflow to a narrow window. */
  textWidth?: number
  /** At most 1. */
  renderScale?: number
  /** The two sides of a dual dialogue stand next to each other. */
  sideBySide?: boolean
  /** Lines are filled by measured words instead of counted characters. Needed where the letters differ in width. */
  measureText?: MeasureText
  pixelWidth?: number
  /** Width of one of two columns, relative to the text. */
  columnRatio?: number
  fontSize?: number
  fontFamily?: string
}

/** A document's format with what only its layout needs to know. */
export interface LayoutFormat extends DocumentFormat {
  measure?: MeasureOptions
  footnoteLabels?: Readonly<Record<Id, string>>
}

export const elementFormatOf = (paragraph: Paragraph, format: LayoutFormat): ElementFormat =>
  effectiveFormat(paragraph, format.elements[paragraph.kind] ?? format.defaultElement)

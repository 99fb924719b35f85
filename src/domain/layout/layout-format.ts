import {
  type Document,
  type DocumentFormat,
  type ElementFormat,
  effectiveFormat,
  footnoteLabels,
  type Paragraph,
} from '#domain/document'
import type { Id } from '#domain/ids'

/** What the editor knows about the window before a document is laid out on screen. */
export interface MeasureOptions {
  /** Characters in a line where lines reflow to a narrow window. */
  textWidth?: number
  /** At most 1. */
  renderScale?: number
  /** The two sides of a dual dialogue stand next to each other. */
  sideBySide?: boolean
  /** Width of one of two columns, relative to the text. */
  columnRatio?: number
}

/** A document's format with what only its layout needs to know. */
export interface LayoutFormat extends DocumentFormat {
  measure?: MeasureOptions
  footnoteLabels?: Readonly<Record<Id, string>>
}

/** With the numbers of the document's footnotes, which take their room in the text. */
export const withFootnotes = (format: LayoutFormat, document: Document): LayoutFormat =>
  document.footnotes?.length ? { ...format, footnoteLabels: footnoteLabels(document) } : format

export const elementFormatOf = (paragraph: Paragraph, format: LayoutFormat): ElementFormat =>
  effectiveFormat(paragraph, format.elements[paragraph.kind] ?? format.defaultElement)

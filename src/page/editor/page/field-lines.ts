/*
 * Finds the lines of one field from one of three sources: the column layout, the lines of the last
 * analysis, or a fresh layout of the text handed in.
 */
import { hasColumns, type Paragraph, type RichText } from '#domain/document'
import { columnFieldLines, isTypeface, lines, type PageBreak } from '#domain/layout'
import type { Subscribe } from '#page/core'
import { linesWithDeletions } from '../fields/deletions'
import type { FieldLayout } from '../fields/layout-plugin'

const noBreaks: readonly PageBreak[] = []

/**
 * Lines and page ends of one field's text, also while it is being typed and the pages haven't been laid out for it yet.
 */
export function fieldLines(read: Subscribe, paragraph: Paragraph, field: string, content: RichText): FieldLayout {
  // Such text carries no page ends, so the analysis is not even read for it.
  if (field !== 'content' || hasColumns(paragraph))
    return { lines: columnFieldLines(field, content), pageBreaks: noBreaks }
  const { lines: known, pageBreaks = noBreaks } = read('paragraph-analysis', paragraph.id) ?? {}
  // The known lines count only if they join to exactly this text. One more letter makes them
  // stale, and the text is laid out anew while the page breaks stay those of the analysis.
  const isCurrent = known?.join('') === content.text
  const format = { ...read('document-format'), footnoteLabels: read('footnote-labels') }
  const linesOf = (text: RichText) => lines({ ...paragraph, content: text }, format)
  const areMeasured = isTypeface(format.typeface)
  const { align = 'left' } = read('paragraph-format', paragraph.id)
  const before = read('text-before', paragraph.id)
  return {
    areMeasured,
    areAligned: align !== 'left',
    pageBreaks,
    ...(before && before.content.text !== content.text
      ? linesWithDeletions(content, before, linesOf, areMeasured)
      : { lines: isCurrent ? known : linesOf(content) }),
  }
}

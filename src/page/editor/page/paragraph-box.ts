import type { ElementFormat } from '#domain/document'
import type { PageBreak } from '#domain/layout'

/** Lines above the text of the first page. */
export const sheetHead = (condensed: boolean): number => (condensed ? 1.5 : 6)
/** Lines between the text of two pages: the foot of one and the head of the next, with the perforation between them. */
export const gapLines = 12
/** On a narrow window, or with condensed headers, a page ends with a mere line across the text. */
const condensedGapLines = 2

export const pageGapLines = ({ linesLeft, speaker }: PageBreak, condensed: boolean): number =>
  // Where a speech goes on, the page has kept its last line for (MORE).
  condensed ? condensedGapLines : gapLines + linesLeft + (speaker ? 1 : 0)

/** The height of a paragraph's parts, in lines from top to bottom. */
export interface ParagraphBox {
  /** Rest of the page before, when the paragraph begins a page. */
  gap: number
  /** Space before the text; at the top of a page there is only what belongs to the paragraph itself. */
  space: number
  text: number
  below: number
}

export function paragraphBox(
  format: ElementFormat,
  pageBreaks: readonly PageBreak[],
  lineUnits: number,
  { first, condensed }: { first: boolean; condensed: boolean },
): ParagraphBox {
  const before = pageBreaks[0]?.splitOffset === 0 ? pageBreaks[0] : undefined
  const inner = before ? pageBreaks.slice(1) : pageBreaks
  const { spaceBefore = 0, paddingTop = 0, paddingBottom = 0 } = format
  return {
    gap: before ? pageGapLines(before, condensed) : 0,
    space: (before || first ? 0 : spaceBefore) + paddingTop,
    text: lineUnits + inner.reduce((sum, pageBreak) => sum + pageGapLines(pageBreak, condensed), 0),
    below: paddingBottom,
  }
}

export const boxHeight = ({ gap, space, text, below }: ParagraphBox): number => gap + space + text + below

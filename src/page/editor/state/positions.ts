import { type Document, type DocumentFormat, effectiveFormat } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis, PageBreak } from '#domain/layout'
import { boxHeight, paragraphBox, sheetHead } from '../page/paragraph-box'

/** Where the paragraphs of the main order stand, in lines from the first one's top. */
export interface PagePositions {
  ids: readonly Id[]
  /** Lines of the sheet above the first one. */
  head: number
  /** One more than ids: the last one is the end of the text. */
  tops: Float64Array
  /** Where their text begins, behind the end of a page and the space before. */
  textTops: Float64Array
}

const noBreaks: readonly PageBreak[] = []

export function pagePositions(
  { order, paragraphs }: Document,
  analysis: DocumentAnalysis,
  { elements }: DocumentFormat,
  condensed: boolean,
  /** Lines that something else takes in a paragraph or behind it. */
  room?: ReadonlyMap<Id, number>,
): PagePositions {
  const tops = new Float64Array(order.length + 1)
  const textTops = new Float64Array(order.length)
  order.forEach((id, index) => {
    const paragraph = paragraphs[id]
    const format = effectiveFormat(paragraph ?? {}, elements[paragraph?.kind ?? ''])
    const { pageBreaks = noBreaks, lineUnits = 1 } = analysis.paragraphs.get(id) ?? {}
    const box = paragraphBox(format, pageBreaks, lineUnits, { first: index === 0, condensed })
    textTops[index] = tops[index]! + box.gap + box.space
    tops[index + 1] = tops[index]! + boxHeight(box) + (room?.get(id) ?? 0)
  })
  return { ids: order, head: sheetHead(condensed), tops, textTops }
}

/** The last paragraph that begins at or above a line. */
export function indexAtLine({ tops, ids }: PagePositions, line: number): number {
  let low = 0
  let high = ids.length - 1
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if (tops[middle]! <= line) low = middle
    else high = middle - 1
  }
  return Math.max(0, low)
}

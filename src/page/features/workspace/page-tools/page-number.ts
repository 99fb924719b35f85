import { pageLabel } from '#domain/layout'
import { defineSubscriptions } from '#page/core'
import { indexAtLine, pageGapLines } from '#page/editor'

declare module '#page/core' {
  interface Subscriptions {
    /** What is printed on the page in the middle of the window: "12", or "12A" where pages are locked. */
    'current-page-label': () => string
  }
}

/** Lines between the top of a page and its text. */
const head = 6

export const subscriptions = defineSubscriptions({
  'current-page-label': () => (subscribe) => {
    const positions = subscribe('page-positions')
    const analysis = subscribe('analysis')
    const { scrollTop = 0 } = subscribe('viewport-state') ?? {}
    const [, windowHeight] = subscribe('window-size')
    const line = (scrollTop + windowHeight / 2) / subscribe('line-pitch') - head
    if (!positions || !analysis) return '1'
    const index = indexAtLine(positions, line)
    const { page = 0, pageBreaks = [] } = analysis.paragraphs.get(positions.ids[index] ?? '') ?? {}
    const condensed = subscribe('condensed-pages?')
    // The empty foot of a page belongs to it, and a long speech may have begun pages before.
    let current = pageBreaks[0]?.page ?? page
    let top = positions.tops[index]!
    for (const pageBreak of pageBreaks) {
      top += pageGapLines(pageBreak, condensed)
      if (top + pageBreak.line - (condensed ? 1 : head) > line) break
      current = pageBreak.nextPage
    }
    return pageLabel(analysis, current)
  },
})

import { defineSubscriptions } from '#page/core'
import { indexAtLine } from '#page/editor'

declare module '#page/core' {
  interface Subscriptions {
    /** The page in the middle of the window, counted from 1. */
    'current-page-number': () => number
  }
}

/** Lines between the top of the sheet and its text, and between the text of two pages. */
const head = 6
const gap = 12

export const subscriptions = defineSubscriptions({
  'current-page-number': () => (subscribe) => {
    const positions = subscribe('page-positions')
    const { scrollTop = 0 } = subscribe('viewport-state') ?? {}
    const [, windowHeight] = subscribe('window-size')
    const line = (scrollTop + windowHeight / 2) / subscribe('line-pitch') - head
    if (!positions) return 1
    const index = indexAtLine(positions, line)
    const { page = 0, pageBreaks = [] } = subscribe('analysis')?.paragraphs.get(positions.ids[index] ?? '') ?? {}
    // A long speech may have begun pages before.
    const within = line - positions.tops[index]!
    const passed = pageBreaks
      .filter(({ splitOffset }) => splitOffset > 0)
      .findLast((pageBreak, place) => pageBreak.line + gap * (place + 0.5) <= within)
    return (passed?.nextPage ?? page) + 1
  },
})

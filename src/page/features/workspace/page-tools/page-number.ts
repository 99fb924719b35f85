import { defineSubscriptions } from '#page/core'

declare module '#page/core' {
  interface Subscriptions {
    /** The page in the middle of the window, counted from 1. */
    'current-page-number': () => number
  }
}

/** Lines between the top of the sheet and its text. */
const head = 6

export const subscriptions = defineSubscriptions({
  'current-page-number': () => (subscribe) => {
    const positions = subscribe('page-positions')
    const { scrollTop = 0 } = subscribe('viewport-state') ?? {}
    const [, windowHeight] = subscribe('window-size')
    const line = (scrollTop + windowHeight / 2) / subscribe('line-pitch') - head
    const index = positions?.tops.findLastIndex((top) => top <= line) ?? 0
    const id = positions?.ids[Math.min(Math.max(0, index), positions.ids.length - 1)]
    return ((id && subscribe('analysis')?.paragraphs.get(id)?.page) || 0) + 1
  },
})

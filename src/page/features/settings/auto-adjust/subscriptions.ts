/*
 * Derives the page target from the current script's settings, with 110 in place of a missing or
 * unusable number.
 */
import { defineSubscriptions } from '#page/core'

declare module '#page/core' {
  interface Subscriptions {
    /** Pages that the script is meant to have. */
    'page-target': () => number
  }
}

const usualTarget = 110

export const subscriptions = defineSubscriptions({
  'page-target': () => (subscribe) => {
    // String() makes a missing setting 'undefined', which parses to NaN and so falls back like 0
    // does; '95.7' gives 95.
    const target = Number.parseInt(String(subscribe('current-script')?.settings.pageTarget), 10)
    return target > 0 ? target : usualTarget
  },
})

import { defineEvents, defineSubscriptions, event, saveSetting, setting, userSetting } from '#page/core'

declare module '#page/core' {
  interface Subscriptions {
    'zoom-level': () => number
  }
  interface Events {
    'set-zoom-level': { level: number }
    'step-zoom': { by: 1 | -1 }
  }
}

/** Level → how large the page is then. */
export const zoomLabels: readonly (readonly [level: number, label: string])[] = [
  [-4, '60%'],
  [-3, '65%'],
  [-2, '75%'],
  [-1, '85%'],
  [0, '90%'],
  [1, '100%'],
  [2, '110%'],
  [3, '115%'],
  [4, '125%'],
  [5, '135%'],
  [6, '140%'],
  [7, '150%'],
  [8, '160%'],
]

export const lowestZoom = -4
export const highestZoom = 8

const zoom = setting('display', 'zoom')

export const events = defineEvents({
  'set-zoom-level': (_context, { level }) => {
    const value = Math.max(lowestZoom, Math.min(level, highestZoom))
    return {
      dispatch: [saveSetting(zoom, value), event('layout-change', {})],
    }
  },
  'step-zoom': ({ db }, { by }) => ({
    dispatch: [event('set-zoom-level', { level: (userSetting(db, zoom) ?? 0) + by })],
  }),
})

export const subscriptions = defineSubscriptions({
  'zoom-level': () => (subscribe) => subscribe('user-setting', zoom) ?? 0,
})

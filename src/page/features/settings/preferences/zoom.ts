import { zoomFontSizes } from '#domain/document'
import {
  type AppDb,
  defineEvents,
  event,
  type Subscribe,
  saveSetting,
  setting,
  type Translate,
  userSetting,
} from '#page/core'

declare module '#page/core' {
  interface Events {
    'set-zoom-level': { level: number }
    /** From what the page shows, which may be smaller than what was chosen. */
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

export const zoomSetting = setting('display', 'zoom')

/** The page is as wide as its room, and smaller than was chosen. */
export const isSqueezed = (read: Subscribe): boolean =>
  read('page-render-params')?.scaledDown === true && !read('narrow-window?')

export const noRoomText = (translate: Translate): string =>
  translate('settings.zoom-no-room', 'There is no room for a larger page. Unpin a sidebar or widen the window.')

/** The next smaller level than the page has. */
const levelBelow = ({ ui }: AppDb): number =>
  zoomLabels.findLast(([level]) => zoomFontSizes[level]! < (ui.pageRenderParams?.fontSize ?? 0))?.[0] ?? lowestZoom

export const events = defineEvents({
  'set-zoom-level': (_context, { level }) => {
    const value = Math.max(lowestZoom, Math.min(level, highestZoom))
    return {
      dispatch: [saveSetting(zoomSetting, value), event('layout-change', {})],
    }
  },
  'step-zoom': ({ db, read, translate }, { by }) => {
    const level = userSetting(db, zoomSetting) ?? 0
    if (!isSqueezed(read)) return { dispatch: [event('set-zoom-level', { level: level + by })] }
    return {
      dispatch: [
        by < 0
          ? event('set-zoom-level', { level: levelBelow(db) })
          : event('add-toast', { kind: 'info', text: noRoomText(translate), duration: 5000 }),
      ],
    }
  },
})

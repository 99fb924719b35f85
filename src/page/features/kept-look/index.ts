import { valueAt } from '#domain/paths'
import { anyPlace, at, defineEvents, defineFeature, event, keptInWindow, type NoParams, set } from '#page/core'

type Look = readonly (readonly [index: number, value: unknown])[]

declare module '#page/core' {
  interface Events {
    'keep-look': NoParams
    'resume-look': { look: Look }
  }
}

/** How somebody has arranged the window: it looks the same when it is loaded again. New places come at the end. */
const places = [
  at('deskUi', 'listSettings'),
  at('ui', 'leftSidebar', 'tab'),
  at('ui', 'rightSidebar', 'tab'),
  at('ui', 'rightSidebar', 'lastTab'),
  at('ui', 'values', 'merge-preview-layout'),
  at('ui', 'values', 'merge-coloring'),
  at('ui', 'sidePanelState', 'wanted'),
]

const kept = keptInWindow(
  'look',
  (db): Look =>
    places.flatMap((place, index) => {
      const value = valueAt(db, place)
      return value === undefined ? [] : [[index, value] as const]
    }),
  (look) => event('resume-look', { look }),
)

export const keptLook = defineFeature({
  name: 'kept-look',
  events: defineEvents({
    'keep-look': kept.keep,
    'resume-look': (_context, { look }) => ({
      dbUpdates: look.flatMap(([index, value]) => (places[index] ? [set(anyPlace(places[index]), value)] : [])),
    }),
  }),
  start: kept.resume,
  pathWatchers: { look: { paths: places, event: event('keep-look') } },
})

import { valueAt } from '#domain/paths'
import { anyPlace, at, defineEvents, defineFeature, event, keptInWindow, type NoParams, set } from '#page/core'

/** How somebody has arranged the window: it looks the same when it is loaded again. */
const places = {
  'desk-list': at('deskUi', 'listSettings'),
  /** Where the way back from a document leads. */
  'last-section': at('deskUi', 'lastSection'),
  'left-tab': at('ui', 'leftSidebar', 'tab'),
  'right-tab': at('ui', 'rightSidebar', 'tab'),
  'last-right-tab': at('ui', 'rightSidebar', 'lastTab'),
  'merge-layout': at('ui', 'values', 'merge-preview-layout'),
  'merge-coloring': at('ui', 'values', 'merge-coloring'),
  'side-panel': at('ui', 'sidePanelState', 'wanted'),
}
type PlaceName = keyof typeof places

const names = Object.keys(places) as PlaceName[]

/** What a window keeps from the time before the places had names goes by these numbers. */
const numbered: readonly PlaceName[] = [
  'desk-list',
  'left-tab',
  'right-tab',
  'last-right-tab',
  'merge-layout',
  'merge-coloring',
  'side-panel',
]

type Look = readonly (readonly [PlaceName | number, value: unknown])[]

declare module '#page/core' {
  interface Events {
    'keep-look': NoParams
    'resume-look': { look: Look }
  }
}

const kept = keptInWindow(
  'look',
  (db): Look =>
    names.flatMap((name) => {
      const value = valueAt(db, places[name])
      return value === undefined ? [] : [[name, value] as const]
    }),
  (look) => event('resume-look', { look }),
)

export const keptLook = defineFeature({
  name: 'kept-look',
  events: defineEvents({
    'keep-look': kept.keep,
    'resume-look': (_context, { look }) => ({
      dbUpdates: look.flatMap(([name, value]) => {
        const place = places[typeof name === 'number' ? numbered[name]! : name]
        return place ? [set(anyPlace(place), value)] : []
      }),
    }),
  }),
  start: kept.resume,
  pathWatchers: { look: { paths: Object.values(places), event: event('keep-look') } },
})

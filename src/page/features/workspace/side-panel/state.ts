import type { PathOp } from '#domain/operations'
import { type AppDb, type AppEvent, at, defineEvents, defineSubscriptions, event, set, setFields } from '#page/core'
import { branch, noSidebarBesidePanel, otherSide } from '../sidebars/state'
import type { Side } from '../sidebars/types'
import './types'

/** A window up to this wide keeps one sidebar beside a panel, the one that has its list. */
const smallWindow = 1512

/** Sidebars that the panel needs the room of. They come back with its going, since the account's own choice stays. */
function makeRoom({ env, ui }: AppDb, listSide: Side = 'right'): PathOp[] {
  const width = env.window?.size[0] ?? Number.POSITIVE_INFINITY
  const branches = [
    ...(width <= smallWindow ? [branch[otherSide[listSide]]] : []),
    ...(width <= noSidebarBesidePanel ? [branch[listSide]] : []),
  ]
  return branches
    .filter((branch) => ui[branch] && !ui[branch].unpinned)
    .map((branch) => set(['ui', branch], { ...ui[branch], unpinned: true, open: false }))
}

const measureAgain: AppEvent = event('layout-change', {})

export const events = defineEvents({
  'switch-side-panel': ({ db, read, registry }, { panel, close = false }) => {
    const before = read('side-panel')
    if (close && before !== panel) return undefined
    const next = close ? undefined : panel
    const closed = before !== undefined && before !== next ? registry('sidePanels')[before]?.closed : undefined
    return {
      dbUpdates: [
        ...(close ? [] : makeRoom(db, registry('sidebarTabs')[panel]?.side)),
        ...setFields(at('ui', 'sidePanelState'), { panel: next, open: !close }),
      ],
      dispatch: [...(closed ? [closed] : []), close ? event('restore-sidebars') : measureAgain],
    }
  },
  'resize-side-panel': (_context, { width }) => ({
    dbUpdates: setFields(at('ui', 'sidePanelState'), { wanted: width }),
    dispatchAfter: [measureAgain],
  }),
  'reset-side-panel': ({ read }) =>
    read('side-panel') === undefined
      ? undefined
      : {
          dbUpdates: setFields(at('ui', 'sidePanelState'), { panel: undefined, open: false }),
          dispatch: [event('restore-sidebars')],
        },
})

export const subscriptions = defineSubscriptions({
  'side-panel': () => at('ui', 'sidePanelState', 'panel'),
  'side-panel-width': () => at('ui', 'sidePanelState', 'width'),
})

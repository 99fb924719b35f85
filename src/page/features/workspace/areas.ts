import { defineEffects, defineEvents, event } from '#page/core'
import { canStop, stopsIn } from '#page/kit'

declare module '#page/core' {
  interface Effects {
    /** The keyboard goes to the next area of the window, or to the one before. */
    areaFocus: { by: 1 | -1 }
  }
  interface Events {
    'go-to-area': { by: 1 | -1 }
  }
}

/** What somebody goes to first in an area that they come to for the first time. */
const beginnings = ['aside [role=tab][aria-selected=true]', '[aria-current] [data-grip]', '[data-grip]', undefined]

function firstStop(area: Element): HTMLElement | undefined {
  for (const beginning of beginnings) {
    const [stop] = stopsIn(area, beginning)
    if (stop) return stop
  }
  return area instanceof HTMLElement && canStop(area) ? area : undefined
}

/** Where the keyboard was in an area when it was left. */
const placesLeft = new WeakMap<Element, HTMLElement>()

/** The bars and panels as they stand in the window. From the text one comes to the top bar, so it is the last of them. */
function areasNow(): Element[] {
  const [texts, others] = [[...document.querySelectorAll('main')], [...document.querySelectorAll('[data-area]')]]
  return [...others, ...texts].filter((area) => !area.closest('dialog'))
}

export const areaEvents = defineEvents({
  'go-to-area': (_context, { by }) => ({ areaFocus: { by } }),
})

export const areaEffects = defineEffects({
  areaFocus: ({ db, dispatch }, { by }) => {
    const areas = areasNow()
    const active = document.activeElement
    const here = areas.findIndex((area) => area.contains(active))
    if (here >= 0 && active instanceof HTMLElement) placesLeft.set(areas[here]!, active)
    const start = here < 0 ? areas.length - 1 : here
    for (let step = 1; step <= areas.length; step++) {
      const area = areas[(start + by * step + areas.length * 2) % areas.length]!
      const hasCaret = db.ui.focusState?.place === 'document'
      if (area.querySelector('#page-text-area') && (hasCaret || !db.ui.readOnly))
        return dispatch(event(hasCaret ? 'return-to-text' : 'return-to-writing-place'))
      const left = placesLeft.get(area)
      const stop = left?.isConnected && canStop(left) ? left : firstStop(area)
      if (stop) return stop.focus()
    }
  },
})

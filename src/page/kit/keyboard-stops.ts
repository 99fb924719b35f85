const reachable =
  'a[href], button:enabled, input:enabled, textarea:enabled, select:enabled, [contenteditable=true], [tabindex]'

export const canStop = (element: HTMLElement): boolean =>
  element.tabIndex >= 0 && !element.closest('[inert]') && element.checkVisibility({ visibilityProperty: true })

/** Where Tab stops in a part of the page, in this order; `among`: only what a selector names. */
export const stopsIn = (place: Element, among = reachable): HTMLElement[] =>
  [...place.querySelectorAll<HTMLElement>(among)].filter(canStop)

/** Milliseconds: what comes in the place of something else may take the keyboard by itself. */
export const grace = 100

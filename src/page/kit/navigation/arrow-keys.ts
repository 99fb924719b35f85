import type { FocusEvent, KeyboardEvent } from 'react'
import { comesByTab, showsFocus } from '../keyboard'

const steps: Readonly<Record<string, (index: number, count: number) => number>> = {
  ArrowRight: (index, count) => (index + 1) % count,
  ArrowLeft: (index, count) => (index - 1 + count) % count,
  Home: () => 0,
  End: (_index, count) => count - 1,
}

/**
 * For a row that is one stop of the Tab key: the arrow keys go along what the selector finds in it. Nothing is chosen
 * by that; Enter and Space do it.
 */
export const goAlong =
  (selector: string) =>
  (event: KeyboardEvent<HTMLElement>): void => {
    const step = steps[event.key]
    if (!step) return
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)]
    const index = stops.indexOf(document.activeElement as HTMLElement)
    if (index < 0) return
    event.preventDefault()
    stops[step(index, stops.length)]?.focus()
  }

/** A key handler for a row or column of links or buttons: the two keys lead from one to the next. */
export const stepThrough =
  (selector: string, [back, on]: readonly [back: string, on: string]) =>
  (event: KeyboardEvent<HTMLElement>): void => {
    if (event.key !== back && event.key !== on) return
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)]
    const place = stops.indexOf(event.target as HTMLElement)
    const next = place < 0 ? undefined : stops[place + (event.key === on ? 1 : -1)]
    if (!next) return
    event.preventDefault()
    next.focus()
  }

const alongRows = stepThrough('button', ['ArrowUp', 'ArrowDown'])

/** Where somebody was in a list when they left it by Tab. */
const left = new WeakMap<Element, HTMLElement>()

/** What else could be reached is out of the way until the browser has gone on. */
function leaveByTab({ currentTarget, target }: KeyboardEvent<HTMLElement>): void {
  if (target instanceof HTMLElement) left.set(currentTarget, target)
  const others = [...currentTarget.querySelectorAll<HTMLElement>('a, button, input, [tabindex]')]
    .filter((stop) => stop !== target && stop.tabIndex >= 0)
    .map((stop) => [stop, stop.getAttribute('tabindex')] as const)
  for (const [stop] of others) stop.tabIndex = -1
  const reachAgain = () => {
    for (const [stop, index] of others)
      if (index === null) stop.removeAttribute('tabindex')
      else stop.setAttribute('tabindex', index)
  }
  // By then the browser knows where it goes. There may be nothing.
  currentTarget.addEventListener('focusout', reachAgain, { once: true })
  setTimeout(reachAgain)
}

/** For the element around a long list: all its rows are one stop of the Tab key, and the arrows go along them. */
export const oneTabStop = {
  onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    if (event.key === 'Tab') leaveByTab(event)
    else alongRows(event)
  },
  /** What scrolls is a stop by itself: it passes the keyboard on to where the writer is. */
  onFocus: ({ currentTarget, target, relatedTarget }: FocusEvent<HTMLElement>) => {
    if (!showsFocus(target)) return
    if (!target.matches('[data-virtuoso-scroller]')) {
      const last = left.get(currentTarget)
      // From below, the browser comes to the very end first.
      if (comesByTab() && !currentTarget.contains(relatedTarget) && last?.isConnected) last.focus()
      return
    }
    const row =
      currentTarget.querySelector<HTMLElement>('button[aria-current]') ?? currentTarget.querySelector('button')
    row?.focus()
  },
}

import type { KeyboardEvent } from 'react'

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

import type { KeyboardEvent } from 'react'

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

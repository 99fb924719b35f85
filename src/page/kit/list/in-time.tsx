import { type ReactNode, useDeferredValue } from 'react'

/** As many as a window shows. */
const firstScreen = 30

interface InTimeProps<T> {
  items: readonly T[]
  children: (drawn: readonly T[]) => ReactNode
}

/**
 * A long list never holds up a key press or the first look: what doesn't fit the window follows when there is time. It
 * begins to exist with its items, or its first look would be an empty one.
 */
export function InTime<T>({ items, children }: InTimeProps<T>) {
  return children(useDeferredValue(items, items.slice(0, firstScreen)))
}

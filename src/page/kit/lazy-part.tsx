import { type ComponentType, lazy } from 'react'

const whenQuiet = (run: () => void): void => {
  if (typeof window === 'undefined') return
  if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
  else setTimeout(run, 2000)
}

/**
 * A component that nobody needs before the first word is typed. It comes when the page is quiet, or as soon as it is
 * drawn; whoever draws it keeps its place with `Suspense`.
 */
export function lazyPart<P>(load: () => Promise<{ default: ComponentType<P> }>) {
  whenQuiet(() => void load())
  return lazy(load)
}

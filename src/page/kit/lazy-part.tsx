import { type ComponentType, lazy } from 'react'

const whenQuiet = (run: () => void): void => {
  if (typeof window === 'undefined') return
  if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
  else setTimeout(run, 2000)
}

/**
 * A component that nobody needs before the first word is typed. It comes when the page is quiet, or as soon as it is
 * drawn; whoever draws it keeps its place with `Suspense`. Dialogs and pages of the settings have that around them.
 */
export function lazyPart<P = object>(load: () => Promise<ComponentType<P>>) {
  // What doesn't come now is asked for again when it is drawn.
  whenQuiet(() => void load().catch(() => undefined))
  return lazy(async () => ({ default: await load() }))
}

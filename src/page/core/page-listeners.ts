import { pendingNavigation } from './initial-app-db'
import type { System } from './system'
import { event, type Topic } from './types'

/** What happens to the window and concerns no single view: its history, its size, the system's theme. */
export function listenToWindow(system: System): void {
  window.addEventListener('popstate', ({ state }) => {
    const topic = (state as { topic?: Topic } | null)?.topic
    // After a crash the error screen sees to it.
    const place = pendingNavigation(Object.fromEntries(new URLSearchParams(location.search)))
    if (topic && !system.db.fatalError) system.dispatch(event('switch-topic', { topic, ...(place && { place }) }))
  })
  // Fields hand over what was typed in them before.
  for (const name of ['pagehide', 'visibilitychange'])
    window.addEventListener(name, () => {
      system.saveNow()
      // The page may not live to see its next task.
      system.flush()
    })
  window.addEventListener('resize', () =>
    system.dispatch(event('window-resized', { size: [window.innerWidth, window.innerHeight] })),
  )
  window
    .matchMedia('(prefers-color-scheme: dark)')
    .addEventListener('change', ({ matches }) =>
      system.dispatch(event('system-theme-changed', { theme: matches ? 'night' : 'day' })),
    )
}

import { flushSync } from 'react-dom'
import type { AppEvent, ViewContext } from '#page/core'

/** The next letter belongs where this key leads, and it may come before the page draws again. */
export function atOnce({ system }: ViewContext, ...events: readonly AppEvent[]): void {
  system.components.fields.flush()
  for (const event of events) system.dispatch(event)
  flushSync(() => system.flush())
}

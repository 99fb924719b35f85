import type { KeyboardEvent } from 'react'

/** Enter and Escape end a line, which keeps what was typed; what it stands in stays open. */
export function leaveField(event: KeyboardEvent<HTMLElement>): void {
  if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return
  event.preventDefault()
  event.stopPropagation()
  event.currentTarget.blur()
}

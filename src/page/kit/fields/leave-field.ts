import type { KeyboardEvent } from 'react'

/** Fields that hold something that was typed and not kept yet. */
const typedIn = new WeakSet<EventTarget>()
if (typeof window !== 'undefined')
  window.addEventListener('input', ({ target }) => target && typedIn.add(target), { capture: true })

/**
 * Enter and Escape end a line, which keeps what was typed; what it stands in stays open. In a dialog the field has the
 * keyboard on, since nothing behind the dialog may have it; and with nothing to keep, Escape is for the dialog.
 */
export function leaveField(event: KeyboardEvent<HTMLElement>): void {
  if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return
  const field = event.currentTarget
  const inDialog = field.closest('dialog') !== null
  if (event.key === 'Escape' && inDialog && !typedIn.has(field)) return
  event.preventDefault()
  event.stopPropagation()
  typedIn.delete(field)
  field.blur()
  if (inDialog) field.focus()
}

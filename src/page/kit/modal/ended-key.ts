/**
 * A key that closes a dialog ends there. What gets the keyboard back would hear the rest of it: a browser presses a
 * button only when Enter has become a letter, and Space when it comes up.
 */
export function endKeysIn(dialog: HTMLElement): () => void {
  let held: string | undefined
  const closed = new AbortController()
  const hear = (type: 'keydown' | 'keyup', remember: (event: KeyboardEvent) => void, { signal }: AbortController) =>
    window.addEventListener(type, remember, { capture: true, signal })
  hear('keydown', ({ code, target }) => (held = dialog.contains(target as Node) ? code : undefined), closed)
  hear('keyup', () => (held = undefined), closed)
  return () => {
    closed.abort()
    if (held === undefined) return
    const released = new AbortController()
    const end = (event: KeyboardEvent) => {
      // Whoever presses something else is done with it, also where nobody heard it come up.
      if (event.type === 'keyup' || (event.type === 'keydown' && !event.repeat)) released.abort()
      if (event.type === 'keydown' && !event.repeat) return
      event.preventDefault()
      event.stopPropagation()
    }
    for (const type of ['keydown', 'keypress', 'keyup'] as const)
      window.addEventListener(type, end, { capture: true, signal: released.signal })
  }
}

/** Nobody has the keyboard, or only the page as a whole. */
export const isKeyboardFree = (): boolean => document.activeElement?.matches('body, main') === true

/** As a `ref`: what takes the place of a pressed button has the keyboard, which browsers would drop. */
export function takesOver(element: HTMLElement | null | undefined): void {
  if (isKeyboardFree()) element?.focus({ preventScroll: true })
}

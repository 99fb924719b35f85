/** As a `ref`: what takes the place of a pressed button has the keyboard, which browsers would drop. */
export function takesOver(element: HTMLElement | null | undefined): void {
  if (document.activeElement === document.body) element?.focus({ preventScroll: true })
}

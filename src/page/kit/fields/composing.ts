let composes = false

if (typeof window !== 'undefined') {
  window.addEventListener('input', (event) => (composes = (event as InputEvent).isComposing === true), {
    capture: true,
  })
  window.addEventListener('compositionend', () => (composes = false), { capture: true })
}

/** Whether somebody is in the middle of a sign, or of a word on a phone: nothing else may change the text then. */
export const isComposing = (): boolean => composes

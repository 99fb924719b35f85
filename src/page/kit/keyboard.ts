/*
 * Nothing takes the keyboard from somebody who writes. Whatever opens by itself, a question, a notice, a popover, a
 * suggestion, asks here first and leaves focus and keys where they are. What the writer opened may have both.
 */

/** How long what was asked for may take to open: by a key that also writes, and by any other. */
const soon = 600
const later = 3_000

/** Until when something that opens is what the writer asked for. */
let askedUntil = Number.POSITIVE_INFINITY

const textUnder = (place: EventTarget | null): Element | null =>
  place instanceof Element
    ? place.closest('[contenteditable="true"], .paragraph-text, textarea, input:not([type=checkbox], [type=radio])')
    : null

const isLine = (text: Element) => text instanceof HTMLInputElement

/** A letter writes. Enter and Backspace do so, too, but may ask for something as well; shortcuts only ask. */
function askedBy({ key, ctrlKey, metaKey, isComposing, target }: KeyboardEvent): number {
  const text = textUnder(target)
  if (!text || (key === 'Enter' && isLine(text))) return Number.POSITIVE_INFINITY
  if ((ctrlKey || metaKey) && key.length === 1) return performance.now() + later
  const writes = isComposing || key.length === 1 || key === 'Process' || key === 'Dead' || key === 'Unidentified'
  return writes ? 0 : performance.now() + soon
}

/** Letters that came after a shortcut while no text had the keyboard. */
let typedAhead = ''

function lettersAhead({ key, ctrlKey, metaKey, target }: KeyboardEvent): string {
  if (textUnder(target) || ctrlKey || metaKey || key === 'Tab') return ''
  if (key === 'Backspace') return typedAhead.slice(0, -1)
  // It presses the button, and isn't meant for a field that comes of it.
  if (key === ' ' && target instanceof Element && target.matches('button, a, input, select, summary')) return ''
  return key.length === 1 ? typedAhead + key : typedAhead
}

/** What was typed for a field before it was there. Whoever opened it by a shortcut doesn't wait for it. */
export function takeTypedAhead(): string {
  const letters = typedAhead
  typedAhead = ''
  return letters
}

/** After such a rest, a letter is a new thought. */
const rest = 1_000

let lastLetterAt = Number.NEGATIVE_INFINITY
let hasLostText = false

/** A text may go away by itself while somebody types on. Whoever leaves it does so by another key or a press. */
function noteLetter({ key, ctrlKey, metaKey, target }: KeyboardEvent): void {
  if (key === 'Shift' || key === 'CapsLock' || key === 'AltGraph') return
  const now = performance.now()
  const isLetter = key.length === 1 && !ctrlKey && !metaKey
  hasLostText = isLetter && !textUnder(target) && now - lastLetterAt < rest
  lastLetterAt = isLetter && (hasLostText || textUnder(target)) ? now : Number.NEGATIVE_INFINITY
}

/** Whether the key that was just pressed was meant for a text that is gone. It does nothing else. */
export const wasForLostText = (): boolean => hasLostText

/** Whether the last thing done was a press. What it opened has the keyboard and needs no ring to say so. */
const pressedMark = 'data-pressed'
export const showsFocus = (element: Element): boolean =>
  element.matches(':focus-visible') && !document.documentElement.hasAttribute(pressedMark)

if (typeof window !== 'undefined') {
  window.addEventListener(
    'keydown',
    (event) => {
      askedUntil = askedBy(event)
      typedAhead = lettersAhead(event)
      noteLetter(event)
      document.documentElement.removeAttribute(pressedMark)
    },
    { capture: true },
  )
  window.addEventListener(
    'pointerdown',
    ({ target, button }) => {
      const setsCaret = button === 0 && textUnder(target)
      askedUntil = setsCaret ? performance.now() + soon : Number.POSITIVE_INFINITY
      typedAhead = ''
      lastLetterAt = Number.NEGATIVE_INFINITY
      document.documentElement.toggleAttribute(pressedMark, true)
    },
    { capture: true },
  )
}

/** Whether the keyboard is with somebody who writes and has asked for nothing. */
export const isWriting = (): boolean => performance.now() > askedUntil && textUnder(document.activeElement) !== null

/** Whether somebody goes from match to match: what that brings into sight is shown, and no more. */
export const isSearching = (): boolean => document.activeElement?.closest('[role=search]') != null

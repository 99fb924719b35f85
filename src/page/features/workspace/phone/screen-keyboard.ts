import { event, type System } from '#page/core'

/** Smaller changes are the browser's own bars, which come and go as one scrolls. */
const leastKeyboard = 120

export const keyboardFlag = 'screen-keyboard'

/** How long a keyboard may take to come up again. */
const keyboardMs = 500

/** Entries of a menu take the keyboard away for as long as one chooses. */
const isInMenu = () => document.activeElement?.closest('[role=menu], [role=listbox]') != null

/** The browser has moved it above the keyboard before its dialog or panel became smaller. */
function showField(): void {
  const field = document.activeElement
  if (!field?.closest('#page-text-area')) field?.scrollIntoView({ block: 'nearest' })
}

/** Safari enlarges the page for a field with small letters, and leaves it so. Fingers may still do it. */
function keepScale(): void {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (viewport) viewport.content += ', maximum-scale=1'
}

/**
 * Keeps the page above a keyboard on the screen. Safari lays it over the page and pushes the page up instead of making it
 * smaller; Chrome on Android makes it smaller, but only says by how much.
 */
export function followScreenKeyboard({ dispatch, read }: System): void {
  const viewport = typeof window === 'undefined' ? undefined : window.visualViewport
  if (!viewport) return
  if (read('platform') === 'ios') keepScale()
  const { style } = document.documentElement
  let [width, tallest, wasOpen] = [viewport.width, viewport.height, false]
  const follow = () => {
    if (viewport.scale !== 1) return
    if (viewport.width !== width) [width, tallest] = [viewport.width, 0]
    tallest = Math.max(tallest, viewport.height)
    // The bars wait where they are, with the menu beside them.
    if (wasOpen && isInMenu()) return
    const isOpen = tallest - viewport.height > leastKeyboard && read('narrow-screen?')
    if (isOpen) {
      style.setProperty('--visible-height', `${viewport.height}px`)
      style.setProperty('--visible-top', `${viewport.offsetTop}px`)
    } else if (wasOpen) {
      style.removeProperty('--visible-height')
      style.removeProperty('--visible-top')
    }
    if (isOpen !== wasOpen) dispatch(event(isOpen ? 'open-ui-flag' : 'close-ui-flag', { key: keyboardFlag }))
    if (isOpen && !wasOpen) {
      dispatch(event('show-caret'))
      requestAnimationFrame(showField)
    }
    wasOpen = isOpen
  }
  viewport.addEventListener('resize', follow)
  viewport.addEventListener('scroll', follow)
  document.addEventListener('focusout', () => wasOpen && setTimeout(follow, keyboardMs))
}

import { canStop, grace, stopsIn } from './keyboard-stops'
import { topDialog } from './modal/dialog-stack'

/*
 * Where what has the keyboard goes away, such as a button that has done its work, a notice or a row, browsers leave the
 * keyboard nowhere. Here it goes on to what stands in that place now, or back to where it was before. Open dialogs look
 * after their own: `modal/keep-keyboard.ts`.
 */

const parts = 'dialog, aside, main, [data-area], [role=toolbar], [role=menu], [role=listbox], [role=dialog]'

/** Where the keyboard has been, one element for each part of the page. */
interface Place {
  part: Element | null
  element: HTMLElement
  /** What stood around it, once it is gone. */
  around?: readonly Node[]
}

const mostPlaces = 6
let places: Place[] = []

const isThere = ({ element }: Place) => element.isConnected && (element.isContentEditable || canStop(element))

/** Where one begins on another page or view: with its first row, or with all of it, which presses nothing. */
function beginningOfPage(): HTMLElement | undefined {
  const page = document.querySelector<HTMLElement>('main')
  const row = page && stopsIn(page, '[data-grip]')[0]
  if (row || !page) return row ?? undefined
  if (!page.hasAttribute('tabindex')) {
    page.tabIndex = -1
    // Else a press beside everything would come here, too.
    page.addEventListener('blur', () => page.tabIndex === -1 && page.removeAttribute('tabindex'), { once: true })
  }
  return page
}

const isOfLeftPage = ({ part }: Place) => part?.isConnected === false && part.matches('main')

/** What stands there now. */
function inPlaceOf(place: Place): HTMLElement | undefined {
  const { part, element, around = [] } = place
  if (isThere(place)) return element
  if (isOfLeftPage(place)) return beginningOfPage()
  if (!part?.isConnected) return undefined
  // A text that can only be read now has its keys on the page around it.
  if (part instanceof HTMLElement && part.tabIndex === 0 && element.matches('[contenteditable]')) return part
  const stops = stopsIn(part)
  const near = around.find((node) => node.isConnected) ?? part
  const isFrom = (stop: Element) =>
    near.contains(stop) || (near.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
  return stops.find(isFrom) ?? stops.at(-1)
}

/** What was asked for takes the keyboard when it is there. */
let isAwaited = () => false

function goOn(): void {
  if (document.activeElement !== document.body || topDialog() || isAwaited()) return
  for (const place of places.toReversed()) {
    const next = inPlaceOf(place)
    if (!next) continue
    next.focus({ preventScroll: true })
    return
  }
  beginningOfPage()?.focus({ preventScroll: true })
}

/** What stood beside and around an element, and then around what that had been taken out of. */
function nodesAround(element: Node, records: readonly MutationRecord[]): Node[] {
  const at = records.findIndex(({ removedNodes }) => [...removedNodes].some((node) => node.contains(element)))
  const record = records[at]
  if (!record) return []
  const { nextSibling, previousSibling, target } = record
  const nodes = [nextSibling, previousSibling, target].filter((node) => node !== null)
  return target.isConnected ? nodes : [...nodes, ...nodesAround(target, records.slice(at + 1))]
}

function noteRemoved(records: readonly MutationRecord[]): void {
  const lost = places.at(-1)
  const wasThere = lost && !lost.around
  for (const place of places) {
    if (!place.element.isConnected && !place.around) place.around = nodesAround(place.element, records)
  }
  if (wasThere && lost.around) setTimeout(goOn, grace)
}

/** What fades away can't be seen long before it is gone. */
function noteLeft({ target, relatedTarget }: FocusEvent): void {
  const left = places.at(-1)
  if (!left || relatedTarget) return
  const isText = target instanceof HTMLElement && target.isContentEditable
  // Texts look after their own caret as long as their page or panel is there.
  const isLost = () => left === places.at(-1) && (isText ? left.part?.isConnected === false : !isThere(left))
  setTimeout(() => isLost() && goOn(), grace)
}

export function followKeyboard(awaits: () => boolean): void {
  isAwaited = awaits
  const changes = new MutationObserver(noteRemoved)
  const watch = ({ target }: FocusEvent) => {
    if (!(target instanceof HTMLElement)) return
    const part = target.closest(parts)
    const others = places.filter((place) => place.part !== part || !part)
    places = [...others, { part, element: target }].slice(-mostPlaces)
    // Texts look after their own caret, and nothing else may cost time there.
    if (target.isContentEditable) changes.disconnect()
    else changes.observe(document.body, { childList: true, subtree: true })
  }
  window.addEventListener('focusin', watch, { capture: true })
  window.addEventListener('focusout', noteLeft, { capture: true })
}

/*
 * Many people double-click whatever can be pressed. Their second click doesn't take back what the first one did, and
 * presses nothing in a dialog or a menu that has come under the pointer, or in what such a one has laid open.
 */

const layer = 'dialog, [role=dialog], [role=menu], [role=listbox]'
const says = ['aria-expanded', 'aria-pressed', 'aria-label']

interface Pressed {
  layer: Element | null
  button: Element | null
  state: string
}

function pressedBy({ target }: Event): Pressed {
  const place = target instanceof Element ? target : null
  const button = place?.closest('button') ?? null
  return {
    layer: place?.closest(layer) ?? null,
    button,
    state: says.map((name) => button?.getAttribute(name)).join(),
  }
}

let first: Pressed | undefined

function isAgainst(first: Pressed, second: Pressed): boolean {
  if (second.layer !== first.layer) return true
  // A menu lays something over the page that closes it.
  if (first.button && !second.button) return true
  return second.button !== null && second.button === first.button && second.state !== first.state
}

function hear(event: MouseEvent): void {
  if (event.detail < 2) {
    if (event.type === 'mousedown') first = pressedBy(event)
    return
  }
  if (!first || !isAgainst(first, pressedBy(event))) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** As systems have it, unless somebody has set them otherwise. */
const doubleClick = { time: 500, distance: 4 }

let lastPress: PointerEvent | undefined

/** Browsers count clicks, but not what comes before each. */
function hearPointer(event: PointerEvent): void {
  const { timeStamp = Number.NEGATIVE_INFINITY, clientX = 0, clientY = 0 } = lastPress ?? {}
  const isSecond =
    event.timeStamp - timeStamp < doubleClick.time &&
    Math.hypot(event.clientX - clientX, event.clientY - clientY) < doubleClick.distance
  lastPress = event
  if (isSecond && first && isAgainst(first, pressedBy(event))) event.stopImmediatePropagation()
}

export function keepFirstClicks(): void {
  window.addEventListener('pointerdown', hearPointer, { capture: true })
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    window.addEventListener(type, hear, { capture: true })
}

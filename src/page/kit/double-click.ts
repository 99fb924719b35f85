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

function hear(event: MouseEvent): void {
  if (event.detail < 2) {
    if (event.type === 'mousedown') first = pressedBy(event)
    return
  }
  const second = pressedBy(event)
  const isUndone = second.button && second.button === first?.button && second.state !== first.state
  if (!first || (second.layer === first.layer && !isUndone)) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

export function keepFirstClicks(): void {
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    window.addEventListener(type, hear, { capture: true })
}

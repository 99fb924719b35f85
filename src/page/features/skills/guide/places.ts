/** What the guide needs to know of a rectangle in the window. */
export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>

const grown = ({ left, top, right, bottom }: Box, by: number): Box => ({
  left: left - by,
  top: top - by,
  right: right + by,
  bottom: bottom + by,
})

const meet = (a: Box, b: Box): boolean => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom

/** The first of these that can be seen and pressed. What lies under the guide itself can: the guide makes way. */
export function shownPlace(selectors: readonly string[], guide: Element): Box | undefined {
  for (const selector of selectors)
    for (const element of document.querySelectorAll(selector)) {
      const box = element.getBoundingClientRect()
      if (box.width === 0 || box.height === 0) continue
      const [x, y] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
      const uppermost = document.elementsFromPoint(x, y).find((each) => !guide.contains(each))
      if (uppermost && element.contains(uppermost)) return box
    }
  return undefined
}

const tools = '[role="menu"], [role="listbox"], [role="toolbar"], [role="dialog"]:not(dialog)'
/** Above and under the line in which somebody writes: it goes on there. */
const roomToWrite = 40

/** Where somebody is at work: nothing may lie there. */
export function busyPlaces(guide: Element): Box[] {
  const field = document.activeElement
  const writes =
    field instanceof HTMLElement &&
    !guide.contains(field) &&
    (field.isContentEditable || field.matches('input, textarea'))
  const range = getSelection()?.rangeCount ? getSelection()!.getRangeAt(0).getBoundingClientRect() : undefined
  const isLong = writes && field.offsetHeight > 4 * roomToWrite && range !== undefined && range.height > 0
  const texts = writes ? [grown(isLong ? range : field.getBoundingClientRect(), roomToWrite)] : []
  const open = [...document.querySelectorAll(tools)].filter((each) => !guide.contains(each))
  return [...texts, ...open.map((each) => each.getBoundingClientRect())]
}

export const corners = ['bottom-right', 'top-right', 'bottom-left', 'top-left'] as const
export type Corner = (typeof corners)[number]

const edge = 16
/** The upper corners lie under the bars of the window, where everything can still be pressed. */
const bars = 89

const boxAt = (corner: Corner, [width, height]: readonly [number, number], [wide, high]: readonly [number, number]) => {
  const left = corner.endsWith('left') ? edge : wide - edge - width
  const top = corner.startsWith('top') ? bars + edge : high - edge - height
  return { left, top, right: left + width, bottom: top + height }
}

/** Stays where it is as long as nothing is in its way; where everything is, it stays, too. */
export function freeCorner(
  now: Corner,
  busy: readonly Box[],
  size: readonly [number, number],
  window: readonly [number, number],
): Corner {
  const isFree = (corner: Corner) => !busy.some((box) => meet(boxAt(corner, size, window), grown(box, 8)))
  return isFree(now) ? now : (corners.find(isFree) ?? now)
}

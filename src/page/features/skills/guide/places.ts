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
const dialogs = 'dialog[open] > .kit-dialog-content > *'
const controls = 'button, a, input, textarea, [role="combobox"], [role="switch"], [role="slider"]'
/** Above and under the line in which somebody writes: it goes on there. */
const roomToWrite = 40

/** Where somebody is at work. What lies behind a dialog can wait. */
function workPlaces(guide: Element): Box[] {
  const field = document.activeElement
  const writes =
    field instanceof HTMLElement &&
    !guide.contains(field) &&
    (field.isContentEditable || field.matches('input, textarea'))
  const range = getSelection()?.rangeCount ? getSelection()!.getRangeAt(0).getBoundingClientRect() : undefined
  const isLong = writes && field.offsetHeight > 4 * roomToWrite && range !== undefined && range.height > 0
  const texts = writes ? [grown(isLong ? range : field.getBoundingClientRect(), roomToWrite)] : []
  const open = [...(guide.closest('dialog') ?? document).querySelectorAll(tools)]
  return [...texts, ...open.map((each) => each.getBoundingClientRect())]
}

/** Somewhere that the guide covers only where all else weighs more. */
export interface Taken {
  box: Box
  weight: number
}

/** What somebody is at, what the guide points at, and the open dialog with all that can be pressed in it. */
export function takenPlaces(guide: Element, pointedAt: Box | undefined): Taken[] {
  const shown = [...document.querySelectorAll(dialogs)].filter((each) => !each.contains(guide))
  const weighing = (weight: number) => (box: Box) => ({ box, weight })
  const boxOf = (element: Element) => element.getBoundingClientRect()
  return [
    ...(pointedAt ? [pointedAt] : []).map(weighing(10_000)),
    ...workPlaces(guide).map(weighing(1000)),
    ...shown.flatMap((each) => [...each.querySelectorAll(controls)].map(boxOf)).map(weighing(2)),
    ...shown.map(boxOf).map(weighing(1)),
  ]
}

export const corners = ['bottom-right', 'top-right', 'bottom-left', 'top-left'] as const
export type Corner = (typeof corners)[number]

const edge = 16
/** The upper corners lie under the bars of the window, the lower ones above its tools: all of that can be pressed. */
const [bars, toolsBelow] = [89, 56]

const boxAt = (corner: Corner, [width, height]: readonly [number, number], [wide, high]: readonly [number, number]) => {
  const left = corner.endsWith('left') ? edge : wide - edge - width
  const top = corner.startsWith('top') ? bars + edge : high - toolsBelow - edge - height
  return { left, top, right: left + width, bottom: top + height }
}

/** Stays where it is as long as it covers no more there than it would elsewhere. */
export function freeCorner(
  now: Corner,
  taken: readonly Taken[],
  size: readonly [number, number],
  window: readonly [number, number],
): Corner {
  const covered = (corner: Corner) => {
    const card = grown(boxAt(corner, size, window), 8)
    return taken.reduce((sum, { box, weight }) => (meet(card, box) ? sum + weight : sum), 0)
  }
  const least = Math.min(...corners.map(covered))
  return covered(now) === least ? now : corners.find((corner) => covered(corner) === least)!
}

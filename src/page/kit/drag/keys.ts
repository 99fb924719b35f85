import type { Translate } from '#page/core'
import { layerOf } from '../layer'
import type { Dragged } from './dragged'
import { showMark } from './mark'
import { areaAround, areasFor, rowNamed, rowOf, type Spot, spotsIn } from './spots'

type Direction = 'up' | 'down' | 'left' | 'right'

const directions: Readonly<Record<string, Direction>> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
}

const frame = () => new Promise(requestAnimationFrame)

const middle = (element: Element) => {
  const { left, right, top, bottom } = element.getBoundingClientRect()
  return { x: (left + right) / 2, y: (top + bottom) / 2 }
}

const isBefore = (one: Element, other: Element) =>
  (one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0

/** The place behind or in front of this one in the same column; from where the row stands itself, the next it can go to. */
function alongColumn(spots: readonly Spot[], from: Spot | undefined, own: Element, by: 1 | -1): Spot | undefined {
  const column = from?.column ?? spots.find(({ column }) => column.contains(own))?.column
  const inColumn = spots.filter((spot) => spot.column === column)
  const at = inColumn.findIndex(({ element, side }) => element === from?.element && side === from.side)
  if (at >= 0) return inColumn[at + by]
  const next = inColumn.findIndex(({ element }) => isBefore(from?.element ?? own, element))
  const behind = next < 0 ? inColumn.length : next
  // What was the end of a long list, as far as it was there, is in front of another row by now: that is the same place.
  return inColumn[by < 0 ? behind - 1 : from ? behind + 1 : behind]
}

/** The nearest place on that side. What stands right beside counts before what is level with it. */
function beside(spots: readonly Spot[], from: Element, direction: Direction): Spot | undefined {
  const { x, y } = middle(from)
  const isAcross = direction === 'left' || direction === 'right'
  const sign = direction === 'right' || direction === 'down' ? 1 : -1
  const box = from.getBoundingClientRect()
  const size = isAcross ? box.width : box.height
  let [found, shortest]: [Spot | undefined, number] = [undefined, Number.POSITIVE_INFINITY]
  for (const spot of spots) {
    const to = middle(spot.element)
    const [on, off] = isAcross ? [(to.x - x) * sign, to.y - y] : [(to.y - y) * sign, to.x - x]
    const length = 10 * on + Math.abs(off)
    if (on > size / 2 && length < shortest) [found, shortest] = [spot, length]
  }
  return found
}

/** Of a long list only what is in sight exists: whether it could be scrolled on, so that more comes. */
function scrollOn(from: Element, by: 1 | -1): boolean {
  for (let at: Element | null = from; at; at = at.parentElement) {
    const { scrollTop } = at
    if (!['auto', 'scroll'].includes(getComputedStyle(at).overflowY)) continue
    at.scrollBy(0, by * 80)
    return at.scrollTop !== scrollTop
  }
  return false
}

function nameOf(element: HTMLElement): string {
  const label = document.getElementById(element.getAttribute('aria-labelledby') ?? '') ?? element
  // biome-ignore lint/performance/useDomNodeTextContent: without the layout, words of two cells become one
  return (element.dataset['name'] ?? element.ariaLabel ?? label.innerText).replace(/\s+/g, ' ').trim().slice(0, 80)
}

const stops = 'a, button, [tabindex]'

/** The keyboard stays with what was moved, or left: by now that may be another element. Or it is with what took it. */
async function keepKeyboard({ ids }: Dragged, list: Element, taker?: HTMLElement): Promise<void> {
  const tries = 10
  for (let count = 1; count <= tries; count++) {
    await frame()
    if (document.activeElement !== document.body) continue
    const moved = list.querySelector<HTMLElement>(`[data-drag="${CSS.escape(ids[0] ?? '')}"]`)
    const row = moved ?? (count === tries ? taker : undefined)
    const stop = row?.matches(stops) ? row : row?.querySelector<HTMLElement>(stops)
    stop?.focus()
  }
}

/** Remembers how everything around an element is scrolled; the function brings it back. */
function keepScrolled(element: Element): () => void {
  const places: [Element, left: number, top: number][] = []
  for (let at: Element | null = element; at; at = at.parentElement) places.push([at, at.scrollLeft, at.scrollTop])
  return () => {
    for (const [at, left, top] of places) if (at.scrollTop !== top || at.scrollLeft !== left) at.scrollTo(left, top)
  }
}

/**
 * Takes something up with the keyboard. Until it is put down or left, keys are for it: arrows go from place to
 * place, and beyond the last one as Tab does: to the next list that takes it.
 */
export function followKeys(
  dragged: Dragged,
  source: HTMLElement,
  translate: Translate,
  begun: () => void,
  ended: () => void,
): void {
  const start = areaAround(source, dragged) ?? areasFor(dragged)[0]
  if (!start) return
  begun()
  const { length } = dragged.ids
  const name = length > 1 ? translate('drag.selection', 'The selection of %1', [length]) : dragged.name
  const following = new AbortController()
  // What it is moved by may stand beside its row.
  const own = () => rowOf(start[1], source) ?? rowNamed(start, dragged.ids[0]) ?? source
  const scrollBack = keepScrolled(source)
  let spot: Spot | undefined
  /** A list that has to be scrolled takes a moment: what is pressed meanwhile waits. */
  let going: Promise<unknown> = Promise.resolve()

  const region = document.createElement('p')
  region.className = 'tw:sr-only'
  region.ariaLive = 'assertive'
  layerOf(source).append(region)
  const say = (text: string) => {
    region.textContent = ''
    setTimeout(() => (region.textContent = text), 50)
  }

  const show = (next: Spot | undefined) => {
    if (!next) return
    spot = next
    next.element.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    showMark(next)
    const name = nameOf(next.element)
    if (next.side === 'before') say(translate('drag.before', 'Before %1', [name]))
    else if (next.side === 'after') say(translate('drag.after', 'After %1', [name]))
    else say(translate('drag.inside', 'In %1', [name]))
  }
  const step = async (direction: Direction) => {
    const taking = spot ? ([spot.list, spot.area] as const) : start
    const isAlong = (direction === 'left' || direction === 'right') === (taking[1].across ?? false)
    const by = direction === 'down' || direction === 'right' ? 1 : -1
    for (let tries = 0; tries < 10; tries++) {
      const spots = spotsIn(taking, dragged)
      if (!spot && !start[0].contains(source)) return show(spots[0])
      const from = spot?.element ?? own()
      const next = isAlong ? alongColumn(spots, spot, own(), by) : beside(spots, from, direction)
      if (next) return show(next)
      if (!isAlong || !scrollOn(from, by)) return beyond(from, direction, by)
      await frame()
      await frame()
    }
  }
  const toNextList = (by: 1 | -1) => {
    const all = areasFor(dragged)
    const at = all.findIndex(([list]) => list === (spot?.list ?? start[0]))
    const next = all.at((at + by) % all.length)
    const place = next && all.length > 1 ? spotsIn(next, dragged)[0] : undefined
    if (place) show(place)
    else say(translate('drag.edge', 'There is no place beyond'))
  }
  /** What lies on that side of the list, or else the list that follows it. */
  const beyond = (from: Element, direction: Direction, by: 1 | -1) => {
    const others = areasFor(dragged).filter(([list]) => list !== (spot?.list ?? start[0]))
    const next = beside(
      others.flatMap((each) => spotsIn(each, dragged)),
      from,
      direction,
    )
    if (next) show(next)
    else toNextList(by)
  }
  const end = (said: string) => {
    if (following.signal.aborted) return
    following.abort()
    showMark(undefined)
    say(said)
    setTimeout(() => region.remove(), 5000)
    ended()
  }
  const left = () => end(translate('drag.left', '%1 stays where it was', [name]))
  const leave = () => {
    scrollBack()
    void keepKeyboard(dragged, start[0])
    left()
  }
  const putDown = () => {
    if (!spot) return leave()
    spot.area.drop(dragged, spot)
    void keepKeyboard(dragged, spot.list, spot.element)
    end(translate('drag.done', '%1 is put down', [name]))
  }

  const press = (event: KeyboardEvent) => {
    const { key, shiftKey, repeat } = event
    // Somebody writes, and has nothing in mind that is carried.
    if (key.length === 1 && key !== ' ') return left()
    event.preventDefault()
    event.stopImmediatePropagation()
    const direction = directions[key]
    if (key === 'Escape') leave()
    else if (direction) going = going.then(() => step(direction))
    else if (key === 'Tab') going = going.then(() => toNextList(shiftKey ? -1 : 1))
    else if ((key === ' ' || key === 'Enter') && !repeat) going = going.then(putDown)
  }
  const options = { capture: true, signal: following.signal }
  // The key that took it up is still down, and on its way up presses the button that it was pressed on.
  window.addEventListener('keyup', (event) => event.preventDefault(), options)
  window.addEventListener('keydown', press, options)
  window.addEventListener('pointerdown', left, options)
  say(
    areasFor(dragged).length > 1
      ? translate(
          'drag.taken-lists',
          '%1 is taken up. Arrow keys move it, Tab takes it to the next list, Space puts it down, Escape leaves it where it was.',
          [name],
        )
      : translate(
          'drag.taken',
          '%1 is taken up. Arrow keys move it, Space puts it down, Escape leaves it where it was.',
          [name],
        ),
  )
}

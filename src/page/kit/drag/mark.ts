import { layerOf } from '../layer'
import type { Spot } from './spots'
import './drag.css'

/*
 * What shows where something lands: a line between two rows, or the row or column that takes it, which has
 * `data-drop-here` then. Neither draws a view again nor makes room for itself, so that it follows the pointer among
 * hundreds of rows.
 */

const here = 'data-drop-here'

let line: HTMLElement | undefined
let shown: Spot | undefined
/** What cuts the row off where its list is scrolled. */
let frames: readonly Element[] = []

const isClipping = (element: Element) => getComputedStyle(element).overflow !== 'visible'

function framesOf(element: Element): Element[] {
  const found: Element[] = []
  for (let at = element.parentElement; at && at !== document.body; at = at.parentElement)
    if (isClipping(at)) found.push(at)
  return found
}

/** The line goes along with its row, which may be scrolled. */
export function followMark(): void {
  if (!shown || !line || shown.side === 'inside') return
  const { element, side, area } = shown
  const row = element.getBoundingClientRect()
  const seen = { left: 0, top: 0, right: innerWidth, bottom: innerHeight }
  for (const frame of frames) {
    const { left, top, right, bottom } = frame.getBoundingClientRect()
    seen.left = Math.max(seen.left, left)
    seen.top = Math.max(seen.top, top)
    seen.right = Math.min(seen.right, right)
    seen.bottom = Math.min(seen.bottom, bottom)
  }
  const inside = (at: number, start: number, end: number) => Math.min(Math.max(at, start), end)
  const left = inside(area.across && side === 'after' ? row.right : row.left, seen.left, seen.right)
  const top = inside(!area.across && side === 'after' ? row.bottom : row.top, seen.top, seen.bottom)
  const length = area.across
    ? inside(row.bottom, seen.top, seen.bottom) - top
    : inside(row.right, seen.left, seen.right) - left
  line.style[area.across ? 'height' : 'width'] = `${length}px`
  line.style.transform = `translate(${left}px, ${top}px) translate${area.across ? 'X' : 'Y'}(-50%)`
}

const isSame = (one: Spot | undefined, other: Spot | undefined) =>
  one?.element === other?.element && one?.side === other?.side

export function showMark(spot: Spot | undefined): void {
  if (!isSame(shown, spot)) {
    shown?.element.removeAttribute(here)
    line?.remove()
    line = undefined
    if (spot?.side === 'inside') spot.element.setAttribute(here, '')
    else if (spot) {
      line = document.createElement('div')
      line.className = `drop-line ${spot.area.across ? 'across' : ''} ${spot.area.line ?? ''}`
      frames = framesOf(spot.element)
      layerOf(spot.list).append(line)
    }
  }
  shown = spot
  followMark()
}

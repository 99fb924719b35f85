import type { Dragged } from './dragged'
import { scrollNearEdges } from './edges'
import { followMark, showMark } from './mark'
import { type Spot, spotAt } from './spots'

const usualFrame = 1000 / 60

/**
 * Follows the browser's drag until it ends, by a drop, by Escape or outside of the window. It has begun when the browser
 * has its picture: until then the row must look like itself.
 */
export function followPointer(dragged: Dragged, source: EventTarget, begun: () => void, ended: () => void): void {
  const following = new AbortController()
  const { signal } = following
  let at: { x: number; y: number } | undefined
  let spot: Spot | undefined

  const look = (under: Element | null) => {
    spot = at && under ? spotAt(dragged, under, at.x, at.y) : undefined
    showMark(spot)
  }
  const end = () => {
    if (signal.aborted) return
    following.abort()
    showMark(undefined)
    ended()
  }

  const over = (event: DragEvent) => {
    at = { x: event.clientX, y: event.clientY }
    look(event.target instanceof Element ? event.target : null)
    if (!spot) return
    event.preventDefault()
    event.stopPropagation()
    if (event.dataTransfer)
      event.dataTransfer.dropEffect = event.dataTransfer.effectAllowed === 'copy' ? 'copy' : 'move'
  }
  const drop = (event: DragEvent) => {
    // Where it was shown, whatever has moved since.
    if (spot) {
      event.preventDefault()
      event.stopPropagation()
      spot.area.drop(dragged, spot)
    }
    end()
  }
  const leave = ({ clientX: x, clientY: y }: DragEvent) => {
    if (x > 0 && y > 0 && x < innerWidth && y < innerHeight) return
    at = undefined
    look(null)
  }

  const options = { capture: true, signal }
  window.addEventListener('dragenter', over, options)
  window.addEventListener('dragover', over, options)
  window.addEventListener('drop', drop, options)
  window.addEventListener('dragleave', leave, options)
  window.addEventListener('dragend', end, options)
  // A row that was scrolled out of a long list is no longer on the page when its drag ends. Chromium 156 tells the row
  // alone. Where nobody is told, as in Firefox for many years, the next press does it.
  source.addEventListener('dragend', end, { signal })
  window.addEventListener('pointerdown', end, options)

  let before: number | undefined
  const frame = (now: number) => {
    if (signal.aborted) return
    requestAnimationFrame(frame)
    if (before === undefined) begun()
    const frames = (now - (before ?? now)) / usualFrame
    before = now
    const under = at ? document.elementFromPoint(at.x, at.y) : null
    if (at && scrollNearEdges(under, at.x, at.y, frames)) look(under)
    else followMark()
  }
  requestAnimationFrame(frame)
}

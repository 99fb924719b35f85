/*
 * Lays a thin strip along an edge of its parent element and reports the size that dragging it asks
 * for. A press records the parent's size and the pointer's place, then listeners on the strip
 * follow the pointer until it is let go or cancelled. The strip resizes nothing itself: the caller
 * has to apply what onResize reports.
 */
import type { PointerEvent } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'

interface ResizeEdgeProps {
  /** Of the element around it, unless it lies above what it resizes. */
  side: 'left' | 'right' | 'top'
  /**
   * In pixels; reported sizes never fall below it, and there is no upper limit.
   */
  least?: number
  /** While it is drawn, and once more when it is let go. No size: as usual. */
  onResize: (size: number | undefined, done: boolean) => void
}

const looks = {
  left: 'tw:inset-y-0 tw:left-0 tw:w-2 tw:cursor-col-resize tw:after:inset-y-1 tw:after:left-0.5 tw:after:w-0.5',
  right: 'tw:inset-y-0 tw:right-0 tw:w-2 tw:cursor-col-resize tw:after:inset-y-1 tw:after:right-0.5 tw:after:w-0.5',
  top: 'tw:inset-x-0 tw:-top-2 tw:h-2 tw:cursor-row-resize tw:after:inset-x-0 tw:after:top-0.5 tw:after:h-0.5',
}

/** An edge that is drawn to another place; a double click brings back the usual size. */
export const ResizeEdge = view<ResizeEdgeProps>('kit/resize-edge', (props, { translate }) => {
  const { side, least = 0, onResize } = props
  const press = (pressed: PointerEvent<HTMLElement>) => {
    const handle = pressed.currentTarget
    // Measured once per press, so each size counts from the start and doesn't drift while the
    // parent changes under the pointer.
    const { width, height } = handle.parentElement!.getBoundingClientRect()
    pressed.preventDefault()
    pressed.stopPropagation()
    // Without capture the moves would stop reaching the strip as soon as the pointer leaves it.
    handle.setPointerCapture(pressed.pointerId)
    const sizeAt = ({ clientX, clientY }: globalThis.PointerEvent) => {
      // The left and top edges grow against the axis: pressed at x 300 with a width of 200, a
      // pointer at 280 gives 220.
      const sizes = {
        left: width + pressed.clientX - clientX,
        right: width + clientX - pressed.clientX,
        top: height + pressed.clientY - clientY,
      }
      return Math.max(least, Math.round(sizes[side]))
    }
    // One abort takes off all three listeners.
    const following = new AbortController()
    const options = { signal: following.signal }
    let hasMoved = false
    const move = (moved: globalThis.PointerEvent) => {
      hasMoved = true
      onResize(sizeAt(moved), false)
    }
    const end = (ended: globalThis.PointerEvent) => {
      following.abort()
      // A press without a move reports nothing, so the presses of a double click don't set a size
      // before the usual one is asked for.
      if (hasMoved) onResize(sizeAt(ended), true)
    }
    handle.addEventListener('pointermove', move, options)
    handle.addEventListener('pointerup', end, options)
    handle.addEventListener('pointercancel', end, options)
  }
  return (
    <span
      aria-hidden
      title={translate('resize.edge', 'Drag to resize')}
      className={cn(
        'tw:absolute tw:z-1 tw:touch-none tw:after:absolute tw:after:rounded-full tw:after:bg-transparent tw:after:transition-colors tw:hover:after:bg-border tw:active:after:bg-mark',
        looks[side],
      )}
      onPointerDown={press}
      onClick={(click) => click.stopPropagation()}
      onDoubleClick={() => onResize(undefined, true)}
    />
  )
})

import type { PointerEvent } from 'react'
import { defineEvents, defineSubscriptions, event, type ParamsOf, saveSetting, setting, stable, view } from '#page/core'
import { cn } from '#page/kit'
import { changeState } from '../address'

declare module '#page/core' {
  interface Events {
    /** A column, by its key, or the panel 'inbox'; `done`: it was let go. No size: as usual. */
    'resize-schedule-part': { part: string; size?: number; done?: boolean }
  }
  interface Subscriptions {
    /** In pixels, what this person made wider, narrower or higher: columns of all tables by their keys, and 'inbox'. */
    'schedule-sizes': () => Readonly<Record<string, number>>
  }
}

const none = {}

export const events = defineEvents({
  'resize-schedule-part': ({ db }, { part, size, done = false }) => ({
    ...changeState(db, { resized: done ? undefined : { part, size: size ?? 0 } }),
    dispatchBefore: done ? [saveSetting(setting('schedule', 'sizes', part), size)] : [],
  }),
})

export const subscriptions = defineSubscriptions({
  'schedule-sizes': () =>
    stable((subscribe) => {
      const kept = subscribe('user-setting', setting('schedule', 'sizes')) as
        | Readonly<Record<string, number>>
        | undefined
      const { part, size = 0 } = subscribe('schedule-state')?.resized ?? {}
      return part === undefined ? (kept ?? none) : { ...kept, [part]: size }
    }),
})

interface ResizeHandleProps {
  part: string
  /** Of the element around it, unless it lies above what it resizes. */
  side: 'right' | 'top'
  least: number
}

/** An edge that is drawn to another place; a double click brings back the usual size. */
export const ResizeHandle = view<ResizeHandleProps>('production/resize-handle', ({ part, side, least }, context) => {
  const { dispatch, translate } = context
  const resize = (params: Omit<ParamsOf<'resize-schedule-part'>, 'part'>) =>
    dispatch(event('resize-schedule-part', { part, ...params }))
  const press = (pressed: PointerEvent<HTMLElement>) => {
    const handle = pressed.currentTarget
    const { width, height } = handle.parentElement!.getBoundingClientRect()
    pressed.preventDefault()
    pressed.stopPropagation()
    handle.setPointerCapture(pressed.pointerId)
    const sizeAt = ({ clientX, clientY }: globalThis.PointerEvent) =>
      Math.max(
        least,
        Math.round(side === 'right' ? width + clientX - pressed.clientX : height + pressed.clientY - clientY),
      )
    const following = new AbortController()
    const options = { signal: following.signal }
    let hasMoved = false
    const move = (moved: globalThis.PointerEvent) => {
      hasMoved = true
      resize({ size: sizeAt(moved) })
    }
    const end = (ended: globalThis.PointerEvent) => {
      following.abort()
      if (hasMoved) resize({ size: sizeAt(ended), done: true })
    }
    handle.addEventListener('pointermove', move, options)
    handle.addEventListener('pointerup', end, options)
    handle.addEventListener('pointercancel', end, options)
  }
  return (
    <span
      aria-hidden
      title={translate('schedule.resize', 'Drag to resize')}
      className={cn(
        'tw:absolute tw:z-1 tw:touch-none tw:after:absolute tw:after:rounded-full tw:after:bg-transparent tw:after:transition-colors tw:hover:after:bg-border tw:active:after:bg-mark',
        side === 'right'
          ? 'tw:inset-y-0 tw:right-0 tw:w-2 tw:cursor-col-resize tw:after:inset-y-1 tw:after:right-0.5 tw:after:w-0.5'
          : 'tw:inset-x-0 tw:-top-2 tw:h-2 tw:cursor-row-resize tw:after:inset-x-0 tw:after:top-0.5 tw:after:h-0.5',
      )}
      onPointerDown={press}
      onClick={(click) => click.stopPropagation()}
      onDoubleClick={() => resize({ done: true })}
    />
  )
})

import { defineEvents, defineSubscriptions, event, saveSetting, setting, stable, view } from '#page/core'
import { ResizeEdge } from '#page/kit'
import { changeState } from '../address'
import { typeSize } from '../board/type-size'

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
  const { dispatch } = context
  // What is kept is meant for letters of the usual size. The panel grows with nothing.
  const scale = side === 'right' ? typeSize() : 1
  return (
    <ResizeEdge
      side={side}
      least={least * scale}
      onResize={(size, done) =>
        dispatch(event('resize-schedule-part', { part, done, ...(size !== undefined && { size: size / scale }) }))
      }
    />
  )
})

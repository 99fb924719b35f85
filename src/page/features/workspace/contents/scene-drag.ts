import { type ComponentProps, useState } from 'react'
import type { Id } from '#domain/ids'
import { event, useViewContext } from '#page/core'

const dragType = 'vmp-scene'

type Handlers = Pick<
  ComponentProps<'button'>,
  'draggable' | 'onDragStart' | 'onDragOver' | 'onDragLeave' | 'onDrop' | 'className'
>

/** Scenes change their places by being dragged: one that is let go over another comes to stand behind it. */
export function useSceneDrag(id: Id, canMove: boolean): Handlers {
  const { dispatch } = useViewContext()
  const [isTarget, setTarget] = useState(false)
  if (!canMove) return {}
  return {
    draggable: true,
    className: isTarget
      ? 'tw:before:absolute tw:before:inset-x-4 tw:before:-bottom-px tw:before:h-0.5 tw:before:bg-mark'
      : undefined,
    onDragStart: ({ dataTransfer }) => {
      dataTransfer.setData(dragType, id)
      dataTransfer.effectAllowed = 'move'
    },
    onDragOver: (event) => {
      if (!event.dataTransfer.types.includes(dragType)) return
      event.preventDefault()
      setTarget(true)
    },
    onDragLeave: ({ currentTarget, relatedTarget }) => {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setTarget(false)
    },
    onDrop: (dragEvent) => {
      const sceneId = dragEvent.dataTransfer.getData(dragType)
      setTarget(false)
      if (!sceneId) return
      dragEvent.preventDefault()
      dispatch(event('drop-scene-after', { sceneId, targetId: id }))
    },
  }
}

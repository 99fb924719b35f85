import type { ComponentProps, DragEvent } from 'react'
import { event, useViewContext } from '#page/core'
import { dragKind } from '../../drag'
import { noStatus } from './columns'

type Handlers = Pick<ComponentProps<'section'>, 'onDragEnter' | 'onDragOver' | 'onDragLeave' | 'onDrop'>

/** A column takes the script that is dragged, and gives it its status. */
export function useStatusDrop(status: string): { isTarget: boolean; handlers: Handlers } {
  const { subscribe, dispatch } = useViewContext()
  const { draggedScript: scriptId, kanbanDropTarget } = subscribe('desk-ui') ?? {}
  if (scriptId === undefined) return { isTarget: false, handlers: {} }
  const isTarget = kanbanDropTarget === status
  const take = (dragEvent: DragEvent) => {
    if (!dragEvent.dataTransfer.types.includes(dragKind)) return
    dragEvent.preventDefault()
    dragEvent.stopPropagation()
    dragEvent.dataTransfer.dropEffect = 'move'
    if (!isTarget) dispatch(event('set-kanban-drop-target', { status }))
  }
  return {
    isTarget,
    handlers: {
      onDragEnter: take,
      onDragOver: take,
      onDragLeave: (dragEvent) => {
        dragEvent.stopPropagation()
        const { currentTarget, relatedTarget } = dragEvent
        const inside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget)
        if (isTarget && !inside) dispatch(event('set-kanban-drop-target', {}))
      },
      onDrop: (dragEvent) => {
        if (dragEvent.dataTransfer.getData(dragKind) !== 'script') return
        dragEvent.preventDefault()
        dragEvent.stopPropagation()
        dispatch(event('set-dragged-script', {}))
        dispatch(event('set-script-status', { scriptId, ...(status !== noStatus && { status }) }))
      },
    },
  }
}

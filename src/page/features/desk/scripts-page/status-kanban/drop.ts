import type { ComponentProps, DragEvent } from 'react'
import { useViewContext } from '#page/core'
import { dragKind } from '../../drag'
import { noStatus } from './columns'

type Handlers = Pick<ComponentProps<'section'>, 'onDragEnter' | 'onDragOver' | 'onDragLeave' | 'onDrop'>

/** A column takes the script that is dragged, and gives it its status. */
export function useStatusDrop(status: string): { isTarget: boolean; handlers: Handlers } {
  const { subscribe, dispatch } = useViewContext()
  const { draggedScript: scriptId, kanbanDropTarget } = subscribe('desk-ui') ?? {}
  if (scriptId === undefined) return { isTarget: false, handlers: {} }
  const isTarget = kanbanDropTarget === status
  const take = (event: DragEvent) => {
    if (!event.dataTransfer.types.includes(dragKind)) return
    event.preventDefault()
    event.stopPropagation()
    event.dataTransfer.dropEffect = 'move'
    if (!isTarget) dispatch(['set-kanban-drop-target', { status }])
  }
  return {
    isTarget,
    handlers: {
      onDragEnter: take,
      onDragOver: take,
      onDragLeave: (event) => {
        event.stopPropagation()
        const { currentTarget, relatedTarget } = event
        const inside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget)
        if (isTarget && !inside) dispatch(['set-kanban-drop-target', {}])
      },
      onDrop: (event) => {
        if (event.dataTransfer.getData(dragKind) !== 'script') return
        event.preventDefault()
        event.stopPropagation()
        dispatch(['set-dragged-script', {}])
        dispatch(['set-script-status', { scriptId, ...(status !== noStatus && { status }) }])
      },
    },
  }
}

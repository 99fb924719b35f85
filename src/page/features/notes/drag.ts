import { type DragEvent, useState } from 'react'
import type { Id } from '#domain/ids'
import type { NotePlace } from '#domain/notes'
import { event, useViewContext } from '#page/core'

const dragType = 'vmp-note'
/** Names a dragged quotation; the data is its id. */
export const citationDragType = 'vmp-citation'

/** Above and below are the upper and the lower quarter of a row, between them lies the note itself. */
function sideAt({ currentTarget, clientY }: DragEvent<HTMLElement>): NotePlace['side'] {
  const { top, height } = currentTarget.getBoundingClientRect()
  const part = (clientY - top) / height
  return part < 0.25 ? 'before' : part > 0.75 ? 'after' : 'inside'
}

const marks = {
  before: 'tw:before:absolute tw:before:inset-x-4 tw:before:-top-px tw:before:h-0.5 tw:before:bg-mark',
  after: 'tw:before:absolute tw:before:inset-x-4 tw:before:-bottom-px tw:before:h-0.5 tw:before:bg-mark',
  inside: 'tw:bg-ui-off',
} as const

/** Notes change their places by being dragged: beside another one, or into it. */
export function useNoteDrag(noteId: Id, canMove: boolean) {
  const { dispatch } = useViewContext()
  const [side, setSide] = useState<NotePlace['side']>()
  if (!canMove) return {}
  return {
    draggable: true,
    className: side && marks[side],
    onDragStart: ({ dataTransfer }: DragEvent) => {
      dataTransfer.setData(dragType, noteId)
      dataTransfer.effectAllowed = 'move'
    },
    onDragOver: (event: DragEvent<HTMLElement>) => {
      if (!event.dataTransfer.types.includes(dragType)) return
      event.preventDefault()
      setSide(sideAt(event))
    },
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setSide(undefined)
    },
    onDrop: (dragEvent: DragEvent<HTMLElement>) => {
      const dragged = dragEvent.dataTransfer.getData(dragType)
      setSide(undefined)
      if (!dragged) return
      dragEvent.preventDefault()
      dispatch(event('move-note', { noteId: dragged, place: { side: sideAt(dragEvent), targetId: noteId } }))
    },
  }
}

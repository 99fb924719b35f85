import type { DragEvent } from 'react'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { event, type ViewContext } from '#page/core'
import type { BeatDrop } from '../types'

/** Names a dragged beat; the data is its id. */
export const beatDragType = 'vmp-beat'

/** What makes an element carry its beat: a card, a row of Contents, the sign in the margin. */
export const beatDragSource = ({ dispatch }: Pick<ViewContext, 'dispatch'>, beatId: Id, canMove: boolean) =>
  canMove
    ? {
        draggable: true,
        onDragStart: (dragEvent: DragEvent<HTMLElement>) => {
          const { dataTransfer, currentTarget, clientX, clientY } = dragEvent
          const card = currentTarget.closest<HTMLElement>('[data-beat]') ?? currentTarget
          const { left, top } = card.getBoundingClientRect()
          dragEvent.stopPropagation()
          dataTransfer.clearData()
          dataTransfer.setData(beatDragType, beatId)
          dataTransfer.effectAllowed = 'move'
          dataTransfer.setDragImage(card, clientX - left, clientY - top)
          // The browser takes its picture when the handler has returned; by then the card must still look like itself.
          setTimeout(() => dispatch(event('drag-beat', { beatId })))
        },
        onDragEnd: () => dispatch(event('drag-beat', {})),
      }
    : {}

/** Where a beat would go that is let go here. */
function dropAt({ target, clientY }: DragEvent, dragged: Id | undefined): Omit<BeatDrop, 'list'> | undefined {
  if (!(target instanceof Element)) return undefined
  const card = target.closest<HTMLElement>('[data-beat]')
  const beatId = card?.dataset['beat']
  if (card && beatId) {
    if (beatId === dragged) return undefined
    const { top, bottom } = card.getBoundingClientRect()
    const before = clientY < (top + bottom) / 2
    return {
      beatId,
      side: before ? 'before' : 'after',
      place: before ? { beforeId: beatId } : { afterId: beatId },
    }
  }
  const column = target.closest<HTMLElement>('[data-column]')
  if (!column) return undefined
  // Between two cards: in the gap that has opened, or below all.
  const cards = [...column.querySelectorAll<HTMLElement>('[data-beat]')]
  const above = cards.findLast((each) => each.getBoundingClientRect().top < clientY)?.dataset['beat']
  if (above) return above === dragged ? undefined : { beatId: above, side: 'after', place: { afterId: above } }
  const first = cards[0]?.dataset['beat']
  if (first) return first === dragged ? undefined : { beatId: first, side: 'before', place: { beforeId: first } }
  return { place: column.dataset['column'] === 'inbox' ? { inbox: true } : { end: true } }
}

/** Around all columns or rows that beats can be let go on. */
export function beatDropArea({ system, dispatch }: ViewContext, list: BeatDrop['list']) {
  const over = (dragEvent: DragEvent) => {
    if (!dragEvent.dataTransfer.types.includes(beatDragType)) return undefined
    const found = dropAt(dragEvent, system.db.ui.draggedBeat)
    const drop = found && { ...found, list }
    if (!equal(drop, system.db.ui.beatDrop)) dispatch(event('drag-beat-over', drop ? { drop } : {}))
    return drop
  }
  return {
    onDragOver: (event: DragEvent) => {
      if (!event.dataTransfer.types.includes(beatDragType)) return
      event.preventDefault()
      over(event)
    },
    onDragLeave: ({ currentTarget, relatedTarget, clientX: x, clientY: y }: DragEvent) => {
      const { left, right, top, bottom } = currentTarget.getBoundingClientRect()
      // Safari doesn't say where the pointer went.
      const isInside = relatedTarget
        ? currentTarget.contains(relatedTarget as Node)
        : x > left && x < right && y > top && y < bottom
      if (!isInside) dispatch(event('drag-beat-over', {}))
    },
    onDrop: (dragEvent: DragEvent) => {
      const beatId = dragEvent.dataTransfer.getData(beatDragType)
      const drop = over(dragEvent)
      if (!beatId) return
      dragEvent.preventDefault()
      dispatch(event('drag-beat', {}))
      if (drop) dispatch(event('place-beat', { beatId, place: drop.place }))
    },
  }
}

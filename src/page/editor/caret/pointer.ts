import type { MouseEvent as ReactMouseEvent } from 'react'
import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ViewContext } from '#page/core'
import { offsetAtPoint, textElement } from './text-dom'

interface PointedAt {
  paragraphId: Id
  orderPath: OrderPath
  field: string
}

const fieldUnder = (target: EventTarget) => {
  const id = target instanceof Element && target.closest('.paragraph-text')?.id
  return (id && /-text-(.+)$/.exec(id)?.[1]) || 'content'
}

/** Selects from where the button went down to where the pointer is, until the button comes up. */
function selectWhileDragging({ system }: ViewContext, { paragraphId, field }: PointedAt, anchor: number): void {
  const move = (event: MouseEvent) => {
    const text = textElement(paragraphId, field)
    const head = text && offsetAtPoint(text, event.clientX, event.clientY)
    if (head !== undefined) system.components.fields.run(paragraphId, field, ['quill/set-selection', { anchor, head }])
  }
  const stop = () => {
    window.removeEventListener('mousemove', move)
    window.removeEventListener('mouseup', stop)
  }
  window.addEventListener('mousemove', move)
  window.addEventListener('mouseup', stop)
}

/**
 * A press puts the caret where it points. A field that has the caret already takes presses itself, so that words are
 * selected by double clicks and text can be dragged as everywhere.
 */
export function paragraphPointerHandlers(context: ViewContext, place: Omit<PointedAt, 'field'>) {
  return {
    onMouseDown: (event: ReactMouseEvent) => {
      const { target, button, clientX, clientY } = event
      context.system.components.fields.column = undefined
      if (button !== 0 || (target instanceof Element && target.closest('[contenteditable="true"]'))) return
      const field = fieldUnder(target)
      const text = textElement(place.paragraphId, field)
      if (!text) return
      event.preventDefault()
      const offset = offsetAtPoint(text, clientX, clientY) ?? 'end'
      context.dispatch(['focus-paragraph', { ...place, field, offset }])
      if (offset !== 'end') selectWhileDragging(context, { ...place, field }, offset)
    },
  }
}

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

const paragraphAt = (x: number, y: number) =>
  document.elementFromPoint(x, y)?.closest<HTMLElement>('.paragraph')?.id.slice(1)

/**
 * Selects from where the button went down to where the pointer is, until the button comes up. A field that had the caret
 * already selects within itself and is only helped over its edges.
 */
function selectWhileDragging({ system }: ViewContext, pressed: PointedAt, anchor: () => number, native: boolean): void {
  const { paragraphId, orderPath, field } = pressed
  const { fields } = system.components
  const move = ({ clientX, clientY, buttons }: MouseEvent) => {
    if (!(buttons & 1)) return stop()
    const pointed = paragraphAt(clientX, clientY)
    const isBlock = system.db.ui.blockSelection !== undefined
    if (!pointed || (native && pointed === paragraphId && !isBlock)) return
    const text = textElement(pointed, pointed === paragraphId ? field : undefined)
    const offset = text && offsetAtPoint(text, clientX, clientY)
    if (offset === undefined) return
    if (pointed === paragraphId && !isBlock)
      fields.run(paragraphId, field, ['quill/set-selection', { anchor: anchor(), head: offset }])
    else {
      const from = system.db.ui.blockSelection?.anchor ?? { paragraphId, offset: anchor() }
      system.dispatch(['extend-pointer-selection', { paragraphId: pointed, offset, orderPath, anchor: from }])
    }
  }
  const stop = () => {
    window.removeEventListener('mousemove', move)
    window.removeEventListener('mouseup', stop)
  }
  window.addEventListener('mousemove', move)
  window.addEventListener('mouseup', stop)
}

/**
 * A press puts the caret where it points; with Shift it selects up to there. A field that has the caret already takes
 * presses itself, so that words are selected by double clicks and text can be dragged as everywhere.
 */
export function paragraphPointerHandlers(context: ViewContext, place: Omit<PointedAt, 'field'>) {
  const { system } = context
  const extend = (offset: number) => {
    const { focusState, blockSelection } = system.db.ui
    if (!focusState) return false
    const editor = system.components.fields.editor(focusState.paragraphId, focusState.field)
    const anchor = blockSelection?.anchor ?? {
      paragraphId: focusState.paragraphId,
      offset: editor?.view.state.selection.anchor ?? 0,
    }
    system.dispatch(['extend-pointer-selection', { ...place, offset, anchor }])
    return true
  }
  return {
    onMouseDown: (event: ReactMouseEvent) => {
      const { target, button, clientX, clientY, shiftKey } = event
      system.components.fields.column = undefined
      if (button !== 0 || !(target instanceof Element) || target.closest('[role="checkbox"]')) return
      const field = fieldUnder(target)
      const editor =
        target.closest('[contenteditable="true"]') && system.components.fields.editor(place.paragraphId, field)
      const isBlock = system.db.ui.blockSelection !== undefined
      if (editor && !isBlock)
        return selectWhileDragging(context, { ...place, field }, () => editor.view.state.selection.anchor, true)
      const text = textElement(place.paragraphId, field)
      if (!text) return
      event.preventDefault()
      const offset = offsetAtPoint(text, clientX, clientY)
      if (shiftKey && offset !== undefined && extend(offset)) return
      system.dispatch(['focus-paragraph', { ...place, field, offset: offset ?? 'end', scroll: false }])
      if (offset !== undefined) selectWhileDragging(context, { ...place, field }, () => offset, false)
    },
  }
}

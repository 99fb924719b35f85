/*
 * Watches drags over the whole page and takes those that carry a quotation. While one moves over
 * the text, the place between two letters is worked out and a caret drawn there; the drop works it
 * out again and dispatches drop-citation-at. Drags of another type, or outside the text, are left
 * to other handlers.
 */
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { isUuid } from '#domain/ids'
import { event, view } from '#page/core'
import { offsetAtPoint, textElement, textRange } from '#page/editor'
import { dragType } from '#page/kit'

const citationType = dragType('citation')

/**
 * The offset counts characters in the paragraph's text; the caret is in window coordinates, which
 * suit its fixed position.
 */
interface Target {
  paragraphId: string
  offset: number
  caret: { left: number; top: number; height: number }
}

/** The place between two letters of the text that the pointer is at. */
function targetAt({ target, clientX, clientY }: DragEvent): Target | undefined {
  const paragraph = target instanceof Element ? target.closest('#page-text-area .paragraph') : null
  // The element's id is the paragraph's id with one character in front.
  const paragraphId = paragraph?.id.slice(1) ?? ''
  const text = textElement(paragraphId)
  const offset = text && offsetAtPoint(text, clientX, clientY)
  if (!text || offset === undefined) return undefined
  const next = textRange(text, offset, offset + 1)?.getBoundingClientRect()
  const before = offset > 0 ? textRange(text, offset - 1, offset)?.getBoundingClientRect() : undefined
  // The caret stands at the left edge of the next letter. If there is none, as behind the last
  // one, it takes the right edge of the letter before; in an empty text it takes the pointer's
  // position and the height of the element.
  const { top, height } = next ?? before ?? text.getBoundingClientRect()
  return { paragraphId, offset, caret: { left: next?.left ?? before?.right ?? clientX, top, height } }
}

/** Lets quotations be dropped within the text, and shows where they would go. */
export const CitationDrop = view('notes/citation-drop', (_props, { system, subscribe }) => {
  const [caret, setCaret] = useState<Target['caret']>()
  const canEdit = subscribe('can-edit-topic?')
  useEffect(() => {
    if (!canEdit) return undefined
    // Goes by the type alone, because the browser doesn't give out the data itself until the drop.
    const isCitation = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes(citationType)
    // Before the field under the pointer, which would take what is dropped for text.
    const over = (event: DragEvent) => {
      const target = isCitation(event) ? targetAt(event) : undefined
      setCaret(target?.caret)
      if (!target) return
      // Without this the browser would not allow a drop here.
      event.preventDefault()
      event.stopPropagation()
    }
    const drop = (dragEvent: DragEvent) => {
      const target = isCitation(dragEvent) ? targetAt(dragEvent) : undefined
      const citationId = dragEvent.dataTransfer?.getData(citationType)
      setCaret(undefined)
      if (!target || !isUuid(citationId)) return
      dragEvent.preventDefault()
      dragEvent.stopPropagation()
      system.dispatch(event('drop-citation-at', { citationId, paragraphId: target.paragraphId, offset: target.offset }))
    }
    // A drag can also end without a drop in the text, and the caret must go then too.
    const end = () => setCaret(undefined)
    document.addEventListener('dragover', over, true)
    document.addEventListener('drop', drop, true)
    document.addEventListener('dragend', end)
    // The capture flag has to be the same as when adding, or the listeners would stay.
    return () => {
      document.removeEventListener('dragover', over, true)
      document.removeEventListener('drop', drop, true)
      document.removeEventListener('dragend', end)
    }
  }, [canEdit])
  return (
    caret &&
    createPortal(
      <div className="tw:pointer-events-none tw:fixed tw:z-(--z-panel) tw:w-0.5 tw:bg-mark" style={caret} />,
      document.body,
    )
  )
})

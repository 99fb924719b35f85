import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { childOrder, mainOrder, type OrderPath, orderIds, previousId } from '#domain/document'
import type { Id } from '#domain/ids'
import { noteWith } from '#domain/notes'
import { type AppDb, type AppEvent, view } from '#page/core'

/** Between which paragraphs something is let go. */
export interface DropPlace {
  orderPath: OrderPath
  /** Absent: in front of everything. */
  afterId?: Id
}

/** Something that can be dropped between the paragraphs of the page. */
export interface PageDrop {
  /** As the drag names what it carries: only this can be read before it is let go. */
  type: string
  /** Notes take it, too. */
  inNotes?: boolean
  /** It belongs to the paragraph that it is dropped on, wherever on that: it goes in front of it. */
  onParagraph?: boolean
  event: (transfer: DataTransfer, place: DropPlace) => AppEvent | undefined
}

declare module '#page/core' {
  interface Registries {
    pageDrops: Record<string, PageDrop>
  }
}

interface Target {
  place: DropPlace
  line: { left: number; top: number; width: number }
}

function orderWith(db: AppDb, paragraphId: Id): OrderPath | undefined {
  if (orderIds(db).includes(paragraphId)) return mainOrder
  const noteId = noteWith(db, paragraphId)
  return noteId ? childOrder(noteId) : undefined
}

/** The gap between two paragraphs that lies nearest to the pointer. */
function targetAt(db: AppDb, { target, clientY }: DragEvent, { onParagraph }: PageDrop): Target | undefined {
  const sheet = target instanceof Element ? target.closest('#page-text-area, .note-text') : null
  const under = target instanceof Element ? target.closest('.paragraph:has(> .paragraph-row)') : null
  const paragraph = sheet && (under ?? [...sheet.querySelectorAll('.paragraph:has(> .paragraph-row)')].at(-1))
  const row = paragraph?.querySelector('.paragraph-row')?.getBoundingClientRect()
  if (!paragraph || !row) return undefined
  const id = paragraph.id.slice(1)
  const above = (onParagraph && under) || clientY < (row.top + row.bottom) / 2
  const orderPath = orderWith(db, id)
  if (!orderPath) return undefined
  return {
    place: { orderPath, afterId: above ? previousId(db, orderPath, id) : id },
    line: { left: row.left, width: row.width, top: above ? row.top : row.bottom },
  }
}

/** Lets things be dropped on the page, and shows where they would go. */
export const PageDropArea = view('workspace/page-drop-area', (_props, { system, subscribe }) => {
  const [line, setLine] = useState<Target['line']>()
  const canEdit = subscribe('can-edit-topic?')
  useEffect(() => {
    if (!canEdit) return undefined
    const drops = Object.values(system.registry('pageDrops'))
    const taken = (event: DragEvent) => {
      const carried = drops.filter(({ type }) => event.dataTransfer?.types.includes(type))
      const target = carried[0] && targetAt(system.db, event, carried[0])
      const inText = target?.place.orderPath === mainOrder
      const dropped = carried.find(({ inNotes }) => inText || inNotes)
      return target && dropped && { target, dropped }
    }
    // Before the field under the pointer, which would take what is dropped for text.
    const over = (event: DragEvent) => {
      const place = taken(event)
      setLine(place?.target.line)
      if (!place) return
      event.preventDefault()
      event.stopPropagation()
    }
    const drop = (event: DragEvent) => {
      const { target, dropped } = taken(event) ?? {}
      setLine(undefined)
      const { dataTransfer } = event
      if (!target || !dropped || !dataTransfer) return
      event.preventDefault()
      event.stopPropagation()
      const done = dropped.event(dataTransfer, target.place)
      if (done) system.dispatch(done)
    }
    const leave = ({ relatedTarget }: DragEvent) => relatedTarget === null && setLine(undefined)
    const end = () => setLine(undefined)
    document.addEventListener('dragover', over, true)
    document.addEventListener('drop', drop, true)
    document.addEventListener('dragleave', leave)
    document.addEventListener('dragend', end)
    return () => {
      document.removeEventListener('dragover', over, true)
      document.removeEventListener('drop', drop, true)
      document.removeEventListener('dragleave', leave)
      document.removeEventListener('dragend', end)
    }
  }, [canEdit])
  return (
    line &&
    createPortal(
      <div className="tw:pointer-events-none tw:fixed tw:z-(--z-panel) tw:h-0.5 tw:bg-mark" style={line} />,
      document.body,
    )
  )
})

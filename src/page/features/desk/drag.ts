import type { DragEvent } from 'react'
import type { Id } from '#domain/ids'

/** Says in a drag's data what is dragged. */
export const dragKind = 'vmp-kind'

/** A script from a list of rows is "script-folder": it has only folders to go to. */
type Kind = 'script' | 'script-folder' | 'folder'

export function beginDrag({ dataTransfer }: DragEvent, kind: Kind, id: Id): void {
  // The drag may begin at a link: then the browser has put its address there.
  dataTransfer.clearData()
  dataTransfer.setData(dragKind, kind)
  dataTransfer.setData(kind === 'folder' ? 'folder-id' : 'script-id', id)
  dataTransfer.effectAllowed = 'move'
}

/** The pointer carries the picture and the name alone; the row stays where it is. */
export function carryLabel({ currentTarget, dataTransfer }: DragEvent<HTMLElement>, name: string): void {
  const frame = document.createElement('div')
  const label = document.createElement('div')
  const picture = currentTarget.querySelector('svg')?.cloneNode(true)
  frame.className = 'tw:fixed tw:-top-100 tw:left-0 tw:pt-3 tw:pb-6 tw:pl-3 tw:pr-6'
  label.className =
    'tw:written tw:flex tw:h-9 tw:items-center tw:gap-2 tw:rounded-lg tw:bg-popover tw:pr-4 tw:pl-3 tw:text-base tw:shadow-tool'
  label.append(...(picture ? [picture] : []), name)
  frame.append(label)
  document.body.append(frame)
  dataTransfer.setDragImage(frame, 0, 0)
  // The browser takes its picture when the handler has returned.
  setTimeout(() => frame.remove())
}

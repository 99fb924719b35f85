import type { DragEvent } from 'react'

/** Makes a drag carry a picture of a part of what is dragged, without what `hidden` selects. */
export const dragCloneImage =
  (selector: string, hidden?: string) =>
  (event: DragEvent<HTMLElement>): void => {
    const source = event.currentTarget.querySelector<HTMLElement>(selector)
    if (!source) return
    const clone = source.cloneNode(true) as HTMLElement
    if (hidden) for (const part of clone.querySelectorAll<HTMLElement>(hidden)) part.style.display = 'none'
    const box = event.currentTarget.getBoundingClientRect()
    Object.assign(clone.style, { position: 'absolute', top: '-10000px', width: `${source.offsetWidth}px` })
    document.body.append(clone)
    event.dataTransfer.setDragImage(clone, event.clientX - box.left, event.clientY - box.top)
    // The browser takes its picture when the handler has returned.
    setTimeout(() => clone.remove())
  }

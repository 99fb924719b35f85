import type { DragEvent } from 'react'

/** What the pointer carries. Without one it is the row itself, or a label where several rows go along. */
export type DragPicture = (event: DragEvent<HTMLElement>, name: string) => void

/** What lies around the source and matches, held where it was taken. */
export const carryWhole =
  (selector = '*'): DragPicture =>
  ({ currentTarget, dataTransfer, clientX, clientY }) => {
    const whole = currentTarget.closest(selector) ?? currentTarget
    const { left, top } = whole.getBoundingClientRect()
    dataTransfer.setDragImage(whole, clientX - left, clientY - top)
  }

/** The picture and the name alone, a little off the pointer; the row stays where it is. */
export const carryName: DragPicture = ({ currentTarget, dataTransfer }, name) => {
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

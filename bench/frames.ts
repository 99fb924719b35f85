import type { Page } from '@playwright/test'

/** How long each frame takes while a list is scrolled from end to end. */
export const framesWhileScrolling = (page: Page, scroller: string): Promise<number[]> =>
  page.evaluate(async (scroller) => {
    const list = document.querySelector(scroller)!
    const frames: number[] = []
    for (let step = 0; step < 100; step++)
      await new Promise<void>((resolve) =>
        requestAnimationFrame(() => {
          const start = performance.now()
          list.scrollBy(0, step < 50 ? 90 : -90)
          const painted = () => resolve(void frames.push(performance.now() - start))
          requestAnimationFrame(() => scheduler.postTask(painted, { priority: 'user-blocking' }))
        }),
      )
    return frames
  }, scroller)

/** How long each frame takes while the first of these elements is dragged over others. */
export const framesWhileDragging = (page: Page, source: string, over: string): Promise<number[]> =>
  page.evaluate(
    async ({ source, over }) => {
      const dataTransfer = new DataTransfer()
      const dragged = document.querySelector(source)!
      dragged.dispatchEvent(new DragEvent('dragstart', { dataTransfer, bubbles: true }))
      const others = [...document.querySelectorAll(over)].filter((each) => each !== dragged).slice(0, 7)
      const frames: number[] = []
      for (let step = 0; step < 100; step++) {
        const other = others[step % others.length]!
        const { top, bottom, left } = other.getBoundingClientRect()
        const place = { clientX: left + 9, clientY: step % 2 ? top + 3 : bottom - 3 }
        // From the frame's beginning on: what changes nothing would have to wait for the screen.
        await new Promise<void>((resolve) =>
          requestAnimationFrame(() => {
            const start = performance.now()
            other.dispatchEvent(new DragEvent('dragover', { dataTransfer, bubbles: true, cancelable: true, ...place }))
            const painted = () => resolve(void frames.push(performance.now() - start))
            scheduler.postTask(painted, { priority: 'user-blocking' })
          }),
        )
      }
      dragged.dispatchEvent(new DragEvent('dragend', { dataTransfer, bubbles: true }))
      return frames
    },
    { source, over },
  )

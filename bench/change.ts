import type { Page } from '@playwright/test'

interface Change {
  /** What somebody does. */
  after: 'keydown' | 'click' | 'drop'
  /** The elements that say something else then, and where they say it. */
  shown: string
  by?: 'textContent' | 'title' | 'className'
}

/** From what somebody does until the frame in which the page shows what follows from it. */
export async function timeToChange(page: Page, change: Change, act: () => Promise<unknown>): Promise<number> {
  // Behind a frame in which nothing changed, the browser would wait for the screen.
  await page.waitForTimeout(100)
  // Listened to before anything is done, however busy the page is.
  await page.evaluate(({ after, shown, by = 'textContent' }) => {
    const said = () => Array.from(document.querySelectorAll<HTMLElement>(shown), (element) => element[by]).join()
    const before = said()
    const changed = new Promise<number>((resolve) => {
      const done = (event: Event) => {
        if (event instanceof KeyboardEvent && ['Control', 'Meta', 'Shift'].includes(event.key)) return
        window.removeEventListener(after, done, { capture: true })
        const doneAt = performance.now()
        const look = () => {
          if (said() === before) requestAnimationFrame(look)
          else scheduler.postTask(() => resolve(performance.now() - doneAt), { priority: 'user-blocking' })
        }
        requestAnimationFrame(look)
      }
      window.addEventListener(after, done, { capture: true })
    })
    Object.assign(window, { changed })
  }, change)
  await act()
  return page.evaluate(() => (window as unknown as { changed: Promise<number> }).changed)
}

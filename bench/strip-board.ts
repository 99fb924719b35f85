import type { BrowserContext, Page } from '@playwright/test'
import { newId } from '#domain/ids'
import { sampleSchedule } from '#domain/schedule/sample-schedule'
import type { TestClient } from '#server/testing/client'
import { type Figure, median, percentile } from './figures'
import { storeSchedule } from './film'

const size = { scenes: 170, days: 60, resources: 240 }

const strip = (page: Page, number: number) => page.getByRole('button', { name: `Strip ${number}`, exact: true }).first()

/** Strips 1 to 50 are chosen; the last of them is in sight. */
async function chooseFifty(page: Page): Promise<void> {
  const scroller = page.locator('.strip-scroller').first()
  await scroller.evaluate((list) => list.scrollTo(0, 0))
  await strip(page, 1).click()
  while (!(await strip(page, 50).isVisible())) {
    await scroller.evaluate((list) => list.scrollBy(0, 200))
    await page.waitForTimeout(50)
  }
  await strip(page, 50).click({ modifiers: ['Shift'] })
}

/** From the moment in which they are let go until the frame in which the board says what is on its days now. */
async function timeToTotals(page: Page): Promise<number> {
  const counted = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const totals = () =>
          Array.from(document.querySelectorAll('.day, section > header'), ({ textContent }) => textContent).join()
        const before = totals()
        const dropped = () => {
          const droppedAt = performance.now()
          const look = () => {
            if (totals() === before) requestAnimationFrame(look)
            else scheduler.postTask(() => resolve(performance.now() - droppedAt), { priority: 'user-blocking' })
          }
          requestAnimationFrame(look)
        }
        window.addEventListener('drop', dropped, { capture: true, once: true })
      }),
  )
  await strip(page, 50).dragTo(page.getByRole('region', { name: 'Unscheduled Strips' }).locator('header'))
  return counted
}

/** How long each frame takes while the board is scrolled from end to end. */
const framesWhileScrolling = (page: Page): Promise<number[]> =>
  page.evaluate(async () => {
    const list = document.querySelector('.strip-scroller')!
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
  })

/** What somebody feels who schedules a film. */
export async function measureStripBoard(context: BrowserContext, url: string, client: TestClient): Promise<Figure[]> {
  const projectId = newId()
  await client.request('create-project', { id: projectId, name: 'Strips' })
  const draftId = await storeSchedule(client, projectId, sampleSchedule(size))
  const page = await context.newPage()
  await page.goto(`${url}/drafts/${draftId}`)
  await strip(page, 1).waitFor()
  await page.waitForTimeout(1000)
  const frames = await framesWhileScrolling(page)
  const drops: number[] = []
  for (let round = 0; round < 5; round++) {
    await chooseFifty(page)
    drops.push(await timeToTotals(page))
    await page.waitForTimeout(300)
    await page.keyboard.press('ControlOrMeta+z')
    await page.getByText('Unscheduled Strips (0)').waitFor()
  }
  await page.close()
  return [
    {
      what: `from a drop of 50 of ${size.scenes} strips to the right totals: median`,
      value: median(drops),
      limit: 50,
      unit: 'ms',
    },
    {
      what: `a frame while ${size.scenes} strips are scrolled: 95th of 100`,
      value: percentile(frames, 95),
      limit: 16,
      unit: 'ms',
    },
  ]
}

/*
 * Stores a generated schedule through the test client, then uses one browser page as a person
 * would and returns the times with their limits. The steps share that page and depend on their
 * order: the last opening leaves the board in view, and scrolling, dragging, typing and dropping
 * all happen there. A drop is undone before the next round, so the rounds start from the same
 * board. Changes are timed by handing an action to `timeToChange` with the event that starts the
 * clock and a selector for what must change.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { newId } from '#domain/ids'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import type { TestClient } from '#server/testing/client'
import { timeToChange } from './change'
import { type Figure, median, percentile } from './figures'
import { storeSchedule } from './film'
import { framesWhileDragging, framesWhileScrolling } from './frames'
import { keyPresses } from './keys'

const size = { scenes: 170, days: 60, resources: 240 }

/**
 * Without `exact`, "Strip 1" would also match "Strip 10" and "Strip 100".
 */
const strip = (page: Page, number: number) => page.getByRole('button', { name: `Strip ${number}`, exact: true }).first()

/**
 * The places where sums stand. A typed duration and a drop both count as finished by what changes
 * here.
 */
const totals = '.day, section > header'

/** Strips 1 to 50 are chosen; the last of them is in sight. */
async function chooseFifty(page: Page): Promise<void> {
  const scroller = page.locator('.strip-scroller').first()
  // The round before left the list scrolled down to strip 50, so it goes back to the top, where
  // strip 1 is.
  await scroller.evaluate((list) => list.scrollTo(0, 0))
  await strip(page, 1).click()
  // `isVisible` answers at once and doesn't wait, so the loop scrolls in small steps and gives the
  // list 50 ms to draw after each.
  while (!(await strip(page, 50).isVisible())) {
    await scroller.evaluate((list) => list.scrollBy(0, 200))
    await page.waitForTimeout(50)
  }
  // Shift extends the choice from the strip clicked first, so the plain click on strip 1 has to
  // come before.
  await strip(page, 50).click({ modifiers: ['Shift'] })
}

/** From the desk to the first strips. */
async function openings(page: Page, url: string): Promise<number[]> {
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    // Going back to the desk each round gives the click a board to open again.
    await page.goto(`${url}/desk/scripts`)
    const entry = page.getByText('Schedule', { exact: true }).first()
    await entry.waitFor()
    // Work left over from loading the desk would otherwise be counted in the time of the click.
    await page.waitForTimeout(500)
    times.push(await timeToChange(page, { after: 'click', shown: '.strip' }, () => entry.click()))
  }
  return times
}

/** Each key of new durations, and the one that ends them until the day has its new length. */
async function typeDurations(page: Page): Promise<{ keys: number[]; ends: number[] }> {
  const keys: number[] = []
  const ends: number[] = []
  const cell = page.locator('.strip [data-cell=time]').first()
  for (let round = 0; round < 10; round++) {
    await cell.dblclick()
    await cell.getByRole('textbox').waitFor()
    // The hand goes from the mouse to the keys.
    await page.waitForTimeout(300)
    // Round 0 types 100 and round 9 types 109. The value differs from that of the round before, so
    // Enter has a new length to show.
    keys.push(...(await keyPresses(page, 3, String(100 + round))))
    ends.push(await timeToChange(page, { after: 'keydown', shown: totals }, () => page.keyboard.press('Enter')))
  }
  return { keys, ends }
}

/** What somebody feels who schedules a film. */
export async function measureStripBoard(context: BrowserContext, url: string, client: TestClient): Promise<Figure[]> {
  const projectId = newId()
  await client.request('create-project', { id: projectId, name: 'Strips' })
  await storeSchedule(client, projectId, sampleSchedule(size))
  const page = await context.newPage()
  const opening = await openings(page, url)
  // Lets the last opening come to rest before frames are measured.
  await page.waitForTimeout(1000)
  const scrolling = await framesWhileScrolling(page, '.strip-scroller')
  const dragging = await framesWhileDragging(page, '.strip', '.board-row')
  const { keys, ends } = await typeDurations(page)
  const drops: number[] = []
  for (let round = 0; round < 5; round++) {
    await chooseFifty(page)
    const inbox = page.getByRole('region', { name: 'Unscheduled Strips' }).locator('header')
    // Strip 50 is the handle for all fifty: `chooseFifty` ends with it in sight and part of the
    // choice.
    drops.push(await timeToChange(page, { after: 'drop', shown: totals }, () => strip(page, 50).dragTo(inbox)))
    await page.waitForTimeout(300)
    await page.keyboard.press('ControlOrMeta+z')
    // The undo is complete when the inbox is empty again. Without this wait the next round could
    // choose strips while they are still moving back.
    await page.getByText('Unscheduled Strips (0)').waitFor()
  }
  await page.close()
  const strips = `${size.scenes} strips`
  // Of five openings or drops the median is the third in size, so one slow round doesn't move it.
  // Keys and frames take the 95th percentile instead, because there the rare slow ones are what is
  // felt.
  return [
    {
      what: `opening a schedule of ${strips}, click to strips: median`,
      value: median(opening),
      limit: 300,
      unit: 'ms',
    },
    { what: `from a drop of 50 of ${strips} to the right totals: median`, value: median(drops), limit: 50, unit: 'ms' },
    {
      what: 'a key of a duration that is typed on the board: 95th',
      value: percentile(keys, 95),
      limit: 16,
      unit: 'ms',
    },
    { what: 'from the end of a duration to the right totals: median', value: median(ends), limit: 16, unit: 'ms' },
    {
      what: `a frame while ${strips} are scrolled: 95th of 100`,
      value: percentile(scrolling, 95),
      limit: 16,
      unit: 'ms',
    },
    {
      what: `a frame while one is dragged among ${strips}: 95th of 100`,
      value: percentile(dragging, 95),
      limit: 16,
      unit: 'ms',
    },
  ]
}

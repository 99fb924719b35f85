import type { Page } from '@playwright/test'

/**
 * From the key press until the frame that shows its letter has been painted. What the page does after that doesn't count:
 * the mark is a task that goes before all others.
 */
export async function keyPresses(page: Page, count: number, typed = 'eeeee '): Promise<number[]> {
  await page.evaluate(() => {
    const times: number[] = []
    Object.assign(window, { paintTimes: times })
    document.addEventListener(
      'keydown',
      () => {
        const pressedAt = performance.now()
        const painted = () => times.push(performance.now() - pressedAt)
        requestAnimationFrame(() => scheduler.postTask(painted, { priority: 'user-blocking' }))
      },
      true,
    )
  })
  for (let index = 0; index < count; index++) {
    await page.keyboard.press(typed[index % typed.length]!)
    await page.waitForTimeout(30)
  }
  return page.evaluate(() => (window as unknown as { paintTimes: number[] }).paintTimes)
}

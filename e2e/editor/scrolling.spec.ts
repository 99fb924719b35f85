/*
 * Checks that a long script is drawn in part, that its paragraphs keep their places while the
 * window moves over them, and that the caret and a page number lead to the right spot. The helpers
 * measure inside the browser, and scrollTo returns after a paragraph is drawn in the middle of the
 * window and the typefaces are loaded. Measuring earlier would find blank sheet or letters of
 * another height.
 */
import { expect, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'
import { caret, openSheet, orderOf, paragraphText } from './sheet'

const drawn = (page: Page) =>
  page.evaluate(() => ({
    elements: document.querySelectorAll('#page-container *').length,
    paragraphs: document.querySelectorAll('.paragraph').length,
  }))

/** Where each drawn paragraph stands on the sheet, whatever is scrolled to. */
const places = (page: Page) =>
  page.evaluate(() => {
    // Subtracting the top of the sheet takes the scroll position out, so values from different
    // positions can be compared.
    const sheet = document.getElementById('page-text-area')!.getBoundingClientRect().top
    return Object.fromEntries(
      [...document.querySelectorAll('.paragraph')].map((paragraph) => [
        paragraph.id,
        Math.round(paragraph.getBoundingClientRect().top - sheet),
      ]),
    )
  })

const scrollTo = async (page: Page, top: number) => {
  await page.locator('#page-container').evaluate((container, to) => container.scrollTo({ top: to }), top)
  // Where nothing is drawn yet the point hits the sheet, whose id "page-text-area" fails the
  // pattern at its "g", and the poll goes on.
  await expect
    .poll(() => page.evaluate(() => document.elementFromPoint(700, 450)?.closest('.paragraph, #page-text-area')?.id))
    .toMatch(/^p[0-9a-f]{8}-/)
  // Letters whose typeface is still on its way are drawn in another one, and that is a little higher.
  await page.evaluate(async () => void (await document.fonts.ready))
}

test('a long script draws no more than a short one, and nothing moves while it is scrolled', async ({ page }) => {
  await openSheet(page, 400)
  const height = await page.locator('#page-container').evaluate((container) => container.scrollHeight)
  expect(height).toBeGreaterThan(400 * 66 * 14)
  const known: Record<string, number> = {}
  // Small steps, long jumps and one step back, so paragraphs are seen again after others were
  // drawn.
  for (const share of [0, 0.001, 0.002, 0.003, 0.3, 0.3005, 0.301, 0.7, 0.699, 0.997]) {
    await scrollTo(page, share * height)
    const { elements, paragraphs } = await drawn(page)
    expect(paragraphs).toBeLessThan(120)
    expect(elements).toBeLessThan(1500)
    for (const [id, top] of Object.entries(await places(page))) {
      // A paragraph seen for the first time is compared with itself and passes. Later it may
      // differ by one pixel from where it last stood, which leaves room for rounding.
      expect(Math.abs(top - (known[id] ?? top)), `${id} moved at ${share}`).toBeLessThanOrEqual(1)
      known[id] = top
    }
  }
  const pitch = await page.evaluate(() => window.system.read('line-pitch'))
  const positions = await page.evaluate(() => {
    const { ids, tops } = window.system.read('page-positions')!
    return Object.fromEntries(ids.map((id, index) => [`p${id}`, tops[index]!]))
  })
  // Drawn places must also agree with the computed ones: position 10 at a pitch of 16 gives (10 +
  // 6) * 16 = 256, so 254 to 258 pass.
  for (const [id, top] of Object.entries(known))
    expect(Math.abs(top - (positions[id]! + 6) * pitch), id).toBeLessThan(3)
})

test('the caret stays where it is while one looks elsewhere, and typing leads back to it', async ({ page }) => {
  await openSheet(page, 40)
  const [, id] = await orderOf(page)
  await paragraphText(page, id!).click()
  await page.keyboard.press('End')
  await scrollTo(page, 20_000)
  await page.keyboard.type('x')
  await expect(paragraphText(page, id!)).toBeInViewport()
  expect((await caret(page))[0]).toBe(1)
})

test('a page is found by its number', async ({ page }) => {
  await openSheet(page, 120)
  await send(page, event('go-to-scene-or-page', { number: 100 }))
  // Page starts are counted from zero, so page 100 is at index 99.
  const start = await page.evaluate(() => window.system.db.ui.analysis!.pageStarts[99]!)
  await expect(paragraphText(page, start)).toBeInViewport()
  await send(page, event('go-to-scene-or-page', { number: 0, scene: true }))
  await expect(page.getByText('Scene not found')).toBeVisible()
})

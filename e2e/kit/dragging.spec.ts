import { expect, type Locator, type Page, test } from '@playwright/test'

const list = (page: Page, name: string) => page.getByRole('group', { name })
const rows = (page: Page, name: string) => list(page, name).getByRole('button')
const seen = async (found: Locator, count: number) => (await found.allTextContents()).slice(0, count)
const said = (page: Page) => page.locator('[aria-live=assertive]').last()

test.beforeEach(({ page }) => page.goto('/gallery?only=dragging'))

test('what is chosen goes together, to where the line was shown', async ({ page }) => {
  const board = rows(page, 'First unit')
  await board.nth(0).click()
  await board.nth(2).click({ modifiers: ['Control'] })
  await board.nth(2).hover()
  await page.mouse.down()
  const target = (await rows(page, 'Unscheduled').nth(1).boundingBox())!
  await page.mouse.move(target.x + 40, target.y + 20)
  await page.mouse.move(target.x + 40, target.y + 4, { steps: 3 })
  const line = (await page.locator('.drop-line').boundingBox())!
  expect(Math.abs(line.y - target.y)).toBeLessThan(2)
  await page.mouse.up()
  await expect(rows(page, 'Unscheduled')).toHaveText([/^398/, /^1 /, /^3 /, /^399/, 'End of day 40'])
  await expect(page.locator('.drop-line')).toHaveCount(0)
  expect(await seen(board, 2)).toEqual(['2 INT. SEABED ROAD', '4 INT. NET LOFT'])
})

test('a long list scrolls on while something is held near its edge', async ({ page }) => {
  const { x, y, height } = (await list(page, 'First unit').boundingBox())!
  await rows(page, 'First unit').nth(1).hover()
  await page.mouse.down()
  // A hand is never quite still.
  await expect(async () => {
    await page.mouse.move(x + 40, y + height - 6)
    await page.mouse.move(x + 40, y + height - 4)
    await expect(page.getByText('End of day 1', { exact: true })).toBeHidden({ timeout: 100 })
  }).toPass()
  await page.mouse.move(x + 40, y + height / 2, { steps: 3 })
  await page.mouse.up()
  await expect(rows(page, 'First unit').filter({ hasText: /^2 INT/ })).toBeInViewport()
})

test('by keys a row goes anywhere, with its keyboard, and is told about', async ({ page }) => {
  const row = rows(page, 'First unit').filter({ hasText: /^2 INT/ })
  await row.focus()
  await page.keyboard.press('Space')
  await expect(said(page)).toHaveText(/^2 INT. SEABED ROAD is taken up/)
  for (let times = 0; times < 40; times++) await page.keyboard.press('ArrowDown')
  await expect(said(page)).toHaveText(/^(After 42|Before 43) /)
  await page.keyboard.press('Space')
  await expect(row).toBeFocused()
  expect((await seen(rows(page, 'First unit'), 20)).join()).toContain(
    '42 INT. SEABED ROAD,2 INT. SEABED ROAD,43 EXT. FERRY, AGROUND',
  )

  await page.keyboard.press('Space')
  await page.keyboard.press('Tab')
  await expect(said(page)).toHaveText('Before 398 INT. SEABED ROAD')
  await page.keyboard.press('Escape')
  await expect(said(page)).toHaveText('2 INT. SEABED ROAD stays where it was')
  await expect(rows(page, 'Unscheduled')).toHaveCount(3)
  await expect(row).toBeFocused()
})

test('columns and rows take things in', async ({ page }) => {
  const days = page.locator('[data-column]')
  // What follows a drag comes when the page is quiet; a hand is slower than that.
  await expect(async () => {
    await page.getByRole('button', { name: 'Ferry', exact: true }).dragTo(days.last())
    await expect(days.last()).toHaveText('WednesdayFerry', { timeout: 1000 })
  }).toPass()
  await page.keyboard.press('Shift')
  await page.getByRole('button', { name: 'Ferry', exact: true }).press('Space')
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Enter')
  await expect(days.nth(1)).toHaveText('TuesdayFerryChapel')
  await page
    .getByRole('button', { name: 'Tea kettle' })
    .dragTo(page.getByRole('button', { name: 'Kettle', exact: true }))
  await expect(page.getByRole('button', { name: 'Kettle + Tea kettle' })).toBeVisible()
})

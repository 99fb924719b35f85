/*
 * Follows a shared script of two scenes into a schedule and watches how one writer's changes reach
 * another. The first publishes the script and has the strips sorted into days, undoes that and
 * sorts again, then drags a strip out of the calendar and back. The second keeps the Day Out of
 * Days open, where the rows of the two roles have to follow without a reload.
 */
import { expect, type Page, test } from '@playwright/test'
import { signUp } from '../people'
import { sharedScript } from './beginnings'

const board = (page: Page) => page.getByRole('region', { name: 'Strip board' })
/**
 * Finds a row by the button with the role's name in it, so the order of the rows doesn't matter.
 */
const doodRow = (page: Page, name: string) =>
  page
    .getByRole('region', { name: 'Day Out of Days' })
    .locator('[data-row]', { has: page.getByRole('button', { name }) })

test('a proposal fills the days, and whoever looks at people or months sees what follows', async ({
  browser,
  baseURL,
}) => {
  const { page, token } = await sharedScript(browser, baseURL!)
  await page.locator('#nav-bar-production-menu').click()
  await page.getByRole('menuitem', { name: 'Publish Schedule' }).click()
  const dialog = page.getByRole('dialog', { name: 'Publish script version' })
  await expect(dialog.getByText('Add 4 missing elements')).toBeVisible()
  await dialog.getByLabel('Version name').press('Enter')
  await dialog.getByRole('button', { name: 'Open Schedule' }).click()
  await expect(page.getByText('Unscheduled Strips (2)')).toBeVisible()

  const other = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  await other.goto(page.url())
  await other.getByRole('button', { name: 'DOOD' }).click()
  await expect(doodRow(other, 'Tomas')).toBeVisible()

  const sort = async () => {
    await page.getByRole('region', { name: 'Unscheduled Strips' }).getByRole('button', { name: 'More' }).click()
    await page.getByRole('menuitem', { name: 'Auto-sort strips' }).click()
  }
  await sort()
  await expect(board(page).locator('[data-grip]')).toHaveText(['Day 1 of 2', '1', 'Day 2 of 2', '2'])
  // Ines plays in scene 2 alone, so her one day is start, work and finish together: SWF.
  await expect(doodRow(other, 'Ines')).toContainText('SWF')
  await page.keyboard.press('Control+z')
  await expect(page.getByText('Unscheduled Strips (2)')).toBeVisible()
  await expect(doodRow(other, 'Ines')).not.toContainText('SWF')
  await sort()

  await page.getByRole('button', { name: 'Calendar' }).click()
  // Looked up anew at each use, so the same locator finds the strip in the calendar and, after the
  // first drag, among the unscheduled ones. Strip 1 is the scene of Tomas, whose SWF goes and
  // comes back with it.
  const strip = page.locator('[data-row]', { has: page.getByRole('button', { name: 'Strip 1' }) })
  await strip.dragTo(page.getByRole('region', { name: 'Unscheduled Strips' }))
  await expect(doodRow(other, 'Tomas')).not.toContainText('SWF')
  await strip.dragTo(page.getByRole('button', { name: 'Day 1 of 2' }))
  await expect(doodRow(other, 'Tomas')).toContainText('SWF')
})

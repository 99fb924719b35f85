import { expect, test } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { newScript, signUp } from './writer'

test('a script begins with the text of a template, in words of its own', async ({ page }) => {
  await signUp(page)
  await newScript(page, 'Arrivals')
  await paragraphs(page).first().click()
  await page.keyboard.type('ext. {{town}}')
  await settled(page)
  await page.getByRole('button', { name: 'Export...' }).click()
  await page.getByRole('menuitem', { name: 'Create Template...' }).click()
  await page.getByLabel('Choose a name').fill('Arrival')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Template created.')).toBeVisible()

  await page.goto('/desk')
  await page.getByRole('complementary').getByRole('button', { name: 'New Script' }).click()
  await page.getByLabel('Title', { exact: true }).fill('North')
  await page.getByLabel('Template', { exact: true }).click()
  await page.getByRole('option', { name: 'Arrival' }).click()
  await page.getByRole('button', { name: 'Create script' }).click()
  await page.getByLabel('town').fill('Bodø')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/drafts/**')
  await expect(paragraphs(page)).toHaveText(['ext. Bodø'], { ignoreCase: true })
})

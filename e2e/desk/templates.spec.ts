import { expect, type Page, test } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { newScript, signUp } from './writer'

test('a script begins with the text of a template, in words of its own', async ({ page }) => {
  await signUp(page)
  await newScript(page, 'Arrivals')
  await paragraphs(page).first().click()
  await page.keyboard.type('ext. {{town}}')
  await keepAsTemplate(page, 'Arrival')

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

/** Keeps the open script as a template. */
async function keepAsTemplate(page: Page, name: string): Promise<void> {
  await settled(page)
  await page.getByRole('button', { name: 'Export...' }).click()
  await page.getByRole('menuitem', { name: 'Create Template...' }).click()
  await page.getByLabel('Choose a name').fill(name)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Template created.')).toBeVisible()
}

test('a template gives an open script its look', async ({ page }) => {
  await signUp(page)
  await newScript(page, 'Arrivals')
  await paragraphs(page).first().click()
  await page.keyboard.press('ControlOrMeta+Shift+f')
  await page.getByRole('dialog').getByText('A4', { exact: true }).click()
  await page.getByRole('button', { name: 'Close' }).click()
  await keepAsTemplate(page, 'Arrival')

  await newScript(page, 'Departures')
  await page.getByRole('button', { name: 'Export...' }).click()
  await page.getByRole('menuitem', { name: 'Apply formatting template...' }).click()
  await page.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Arrival' }).click()
  await page.getByRole('button', { name: 'Apply template' }).click()
  await expect(page.getByText('Template applied!')).toBeVisible()
  await page.keyboard.press('ControlOrMeta+Shift+f')
  await expect(page.getByRole('dialog').getByRole('radio', { name: 'A4' })).toBeChecked()
})

test('a template goes to others by a link', async ({ page, browser }) => {
  await signUp(page)
  await newScript(page, 'Arrivals')
  await paragraphs(page).first().click()
  await page.keyboard.type('ext. pier')
  await keepAsTemplate(page, 'Arrival')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/desk?settings=account/templates')
  await page.getByRole('button', { name: 'Share', exact: true }).click()
  const link = await page.evaluate(() => navigator.clipboard.readText())
  const other = await (await browser.newContext()).newPage()
  await signUp(other)
  await other.goto(link)
  await other.getByRole('button', { name: 'Add template' }).click()
  await expect(other.getByRole('dialog').getByLabel('Template', { exact: true })).toContainText('Arrival')
})

test('the text and the beats of a template come into an open script, and go again', async ({ page }) => {
  const { keyboard } = page
  await signUp(page)
  await newScript(page, 'Arrivals')
  await paragraphs(page).first().click()
  await keyboard.type('int. toll house')
  await keyboard.press('Control+Shift+B')
  await keyboard.type('The toll')
  await keyboard.press('Escape')
  await keepAsTemplate(page, 'Arrival')

  await newScript(page, 'Departures')
  await paragraphs(page).first().click()
  await keyboard.type('ext. pier')
  await page.getByRole('button', { name: 'Export...' }).click()
  await page.getByRole('menuitem', { name: 'Import template...' }).click()
  await page.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Arrival' }).click()
  await page.getByRole('button', { name: 'Import template' }).click()
  await expect(paragraphs(page)).toHaveText(['int. toll house', 'ext. pier'], { ignoreCase: true })
  await expect(page.getByRole('navigation', { name: 'Contents' }).getByText('The toll')).toBeVisible()
  await paragraphs(page).last().click()
  await keyboard.press('Control+z')
  await expect(paragraphs(page)).toHaveText(['ext. pier'], { ignoreCase: true })
})

import { expect, type Page, test } from '@playwright/test'
import { signUp } from '../people'
import { newProject, titles } from './writer'

const folder = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Folders' }).getByRole('listitem').filter({ hasText: name })

async function newFolder(page: Page, name: string) {
  await page.getByRole('button', { name: 'Add folder' }).click()
  await page.getByLabel('Folder name').fill(name)
  await page.keyboard.press('Enter')
  await expect(folder(page, name)).toBeVisible()
}

async function newScript(page: Page, title: string, address: string) {
  await page.getByRole('button', { name: 'New Script in Project' }).click()
  await page.getByLabel('Title', { exact: true }).fill(title)
  await page.keyboard.press('Enter')
  await page.waitForURL('**/drafts/**')
  await page.goto(address)
  await expect(titles(page).filter({ hasText: title })).toBeVisible()
}

test('scripts go into folders by dragging and by keyboard, and are found wherever they lie', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newProject(page, 'Estuary Plays')
  const main = page.getByRole('main')
  const address = page.url()
  for (const title of ['Slack Water', 'Tide Tables']) await newScript(page, title, address)
  await main.getByRole('button', { name: 'Folders' }).click()
  await newFolder(page, 'First season')
  await page.getByRole('button', { name: 'Add folder' }).click()
  const name = page.getByRole('dialog').getByLabel('Folder name')
  await name.fill('first season')
  await name.press('Enter')
  await expect(name).toHaveAccessibleDescription('Folder name already exists')
  await expect(name).toBeFocused()
  await page.keyboard.press('Escape')
  await newFolder(page, 'Second season')

  const rows = page.locator('.script-row')
  await rows.filter({ hasText: 'Slack Water' }).dragTo(folder(page, 'First season'))
  await expect(rows).toHaveCount(1)
  await rows.getByRole('button', { name: 'More actions' }).press('Enter')
  await page.getByRole('menuitem', { name: 'Move to folder' }).press('ArrowRight')
  await page.getByRole('menuitemradio', { name: 'Second season' }).press('Enter')
  await expect(main.getByText('No scripts in this folder')).toBeVisible()

  await folder(page, 'Second season').getByRole('link').dragTo(folder(page, 'First season'))
  // It lies in the other one now: the way back would tie both into a ring that nobody finds any more.
  await folder(page, 'First season').getByRole('link').dragTo(folder(page, 'Second season'))
  await main.getByPlaceholder('Search scripts...').fill('tide')
  await expect(rows).toHaveText(/Tide Tables.*Second season/)
  await main.getByPlaceholder('Search scripts...').fill('')
  await folder(page, 'Second season').getByRole('link').click()
  await page.waitForURL('**/folders/**')
  await page.reload()
  await expect(folder(page, 'Second season').getByRole('link')).toHaveAttribute('aria-current', 'location')
  await expect(rows.getByRole('link')).toHaveText(['Tide Tables'])
})

import { expect, test } from '@playwright/test'
import { newScript, signUp, titles } from './writer'

test('scripts are found, sorted, renamed, filed away and brought back', async ({ page }) => {
  await signUp(page)
  for (const title of ['Slack Water', 'Bell Weather', 'Night Ferry']) await newScript(page, title)
  await page.goto('/desk/documents')
  await expect(titles(page)).toHaveText(['Night Ferry', 'Bell Weather', 'Slack Water'])

  await page.getByLabel('Sort by').click()
  await page.getByRole('option', { name: 'title' }).click()
  await expect(titles(page)).toHaveText(['Bell Weather', 'Night Ferry', 'Slack Water'])

  await page.getByLabel('Search scripts...').fill('slak')
  await expect(titles(page)).toHaveText(['Slack Water'])
  await expect(page.getByText('2 scripts have been filtered out.')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(titles(page)).toHaveCount(3)

  const choose = async (title: string, item: string) => {
    await page.getByRole('listitem').filter({ hasText: title }).getByRole('button', { name: 'More actions' }).click()
    await page.getByRole('menuitem', { name: item }).click()
  }
  await choose('Bell Weather', 'Rename…')
  await page.getByLabel('Title', { exact: true }).fill('Wether Bell')
  await page.getByRole('button', { name: 'Rename' }).click()
  await expect(titles(page)).toHaveText(['Night Ferry', 'Slack Water', 'Wether Bell'])

  await choose('Night Ferry', 'Archive')
  await expect(titles(page)).toHaveText(['Slack Water', 'Wether Bell'])
  await page.getByRole('tab', { name: 'Archived' }).click()
  await choose('Night Ferry', 'Unarchive')
  await page.getByRole('tab', { name: 'All Files' }).click()
  await expect(titles(page)).toHaveCount(3)

  await page.reload()
  // In the order that was chosen before.
  await expect(titles(page)).toHaveText(['Night Ferry', 'Slack Water', 'Wether Bell'])
  const second = await titles(page).nth(1).innerText()
  await titles(page).first().focus()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.waitForURL(/\/drafts\//)
  await expect(page.getByRole('banner')).toContainText(second)
})

test('a script is deleted only by whoever types its name', async ({ page }) => {
  await signUp(page)
  await newScript(page, 'Half a House')
  await page.goto('/desk/documents')
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  const confirmation = page.getByPlaceholder('Confirmation')
  await confirmation.fill('Delete Half a House')
  await expect(page.getByRole('button', { name: 'Delete', exact: true })).toHaveAttribute('aria-disabled', 'true')
  await confirmation.fill('delete Half a House')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Get started on your first script')).toBeVisible()
})

test('a Fountain file becomes a script, and a copy of it another one', async ({ page }) => {
  await signUp(page)
  await page.getByRole('button', { name: 'Start a new script' }).click()
  const text = 'INT. TIDE OFFICE - DAY\n\nOne room, one window.\n\nINES\nHigh water, six-oh-four.\n'
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: 'slack_water.fountain', mimeType: 'text/plain', buffer: Buffer.from(text) })
  await expect(page.getByLabel('Title', { exact: true })).toHaveValue('Slack Water')
  await page.getByRole('button', { name: 'Create script' }).click()
  await expect(page.getByText('High water, six-oh-four.')).toBeVisible()

  await page.goto('/desk/documents')
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Duplicate' }).click()
  await expect(page.getByText('High water, six-oh-four.')).toBeVisible()
  await page.goto('/desk/documents')
  await expect(titles(page)).toHaveText(['Slack Water (copy)', 'Slack Water'])
})

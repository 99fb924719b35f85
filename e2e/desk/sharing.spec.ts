import { expect, test } from '@playwright/test'
import { fillSignup, newScript, signUp, titles } from './writer'

test('who follows an invitation gets the script with the role that it gives', async ({ page, browser }) => {
  await signUp(page, 'Ida')
  await newScript(page, 'Slack Water')
  const address = page.url()
  await page.getByRole('button', { name: 'Manage Collaborators...' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByPlaceholder('Name of a new link').fill('Readers')
  await dialog.getByLabel('Role').last().click()
  await page.getByRole('option', { name: 'Read only' }).click()
  await dialog.getByRole('button', { name: 'Create link' }).click()
  await expect(dialog.getByRole('listitem').filter({ hasText: 'Readers' })).toContainText('Read only')

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await dialog.getByRole('button', { name: 'Copy link' }).click()
  const link = await page.evaluate(() => navigator.clipboard.readText())

  const guest = await (await browser.newContext()).newPage()
  await guest.goto(link)
  await expect(guest.getByText('Ida has invited you to collaborate on a document')).toBeVisible()
  await guest.getByRole('button', { name: 'Sign up' }).click()
  await fillSignup(guest, 'Sam')
  await guest.getByRole('button', { name: 'Accept Invitation' }).click()
  await guest.waitForURL(address)

  await guest.goto('/desk/documents')
  await guest.getByRole('tab', { name: 'Shared With Me' }).click()
  await expect(titles(guest)).toHaveText(['Slack Water'])
  await guest.getByRole('button', { name: 'More actions' }).click()
  await expect(guest.getByRole('menuitem', { name: /Rename/ })).toContainText('Author access required')
})

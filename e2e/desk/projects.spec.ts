import { expect, test } from '@playwright/test'
import { makeAccount } from '../people'
import { newAddress, newProject, newScript, password, signUp, titles } from './writer'

test('a project holds scripts, and whoever is invited to it finds them there', async ({ page, browser }) => {
  await signUp(page)
  await newScript(page, 'Slack Water')
  await newProject(page, 'Estuary Plays')
  const main = page.getByRole('main')
  const address = page.url()

  await page.getByRole('complementary').getByRole('link', { name: 'Scripts' }).click()
  await main.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Move to Project…' }).click()
  await page.getByRole('dialog').getByRole('combobox').click()
  await page.getByRole('option', { name: 'Estuary Plays' }).click()
  await page.getByRole('button', { name: 'Move script' }).click()
  await page.goto(address)
  await expect(titles(page)).toHaveText(['Slack Water'])

  await main.getByRole('button', { name: 'Kanban view' }).click()
  const inColumn = (name: string) => main.getByRole('region', { name }).getByRole('link')
  await main.getByRole('listitem').dragTo(main.getByRole('region', { name: 'Writing' }))
  await expect(inColumn('Writing')).toHaveText(['Slack Water'])
  await main.getByRole('button', { name: 'More actions' }).last().press('Enter')
  await page.getByRole('menuitem', { name: 'Status' }).press('ArrowRight')
  await page.getByRole('menuitemradio', { name: 'Done' }).press('Enter')
  await expect(inColumn('Done')).toHaveText(['Slack Water'])
  await expect(inColumn('Done')).toBeFocused()

  await main.getByRole('button', { name: 'Manage Members' }).click()
  await page.getByRole('button', { name: 'Create new link' }).click()
  await page.getByRole('button', { name: 'Create link' }).click()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: 'Copy link' }).click()
  const friend = await (await browser.newContext()).newPage()
  await friend.goto(await page.evaluate(() => navigator.clipboard.readText()))
  await friend.getByRole('button', { name: 'Sign up' }).click()
  await makeAccount(friend, newAddress('Sam'), password)
  await friend.getByRole('button', { name: 'Accept Invitation' }).click()
  await friend.waitForURL(address)
  await expect(titles(friend)).toHaveText(['Slack Water'])
  await expect(friend.getByRole('listitem')).toContainText('Done')
})

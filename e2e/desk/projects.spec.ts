import { expect, test } from '@playwright/test'
import { makeAccount } from '../people'
import { newAddress, newScript, password, signUp, titles } from './writer'

test('a project holds scripts, and whoever is invited to it finds them there', async ({ page, browser }) => {
  await signUp(page)
  await newScript(page, 'Slack Water')
  await page.goto('/desk/projects')
  const main = page.getByRole('main')
  await main.getByRole('button', { name: 'New Project' }).click()
  await page.keyboard.type('Estuary Plays')
  await page.keyboard.press('Enter')
  await expect(main.getByRole('heading', { name: 'Estuary Plays' })).toBeVisible()
  const address = page.url()

  await page.getByRole('complementary').getByRole('link', { name: 'Scripts' }).click()
  await main.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Move to Project…' }).click()
  await page.getByRole('dialog').getByRole('combobox').click()
  await page.getByRole('option', { name: 'Estuary Plays' }).click()
  await page.getByRole('button', { name: 'Move script' }).click()
  await page.goto(address)
  await expect(titles(page)).toHaveText(['Slack Water'])

  await main.getByRole('button', { name: 'Manage Members' }).click()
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
})

import { expect, type Page, test } from '@playwright/test'
import { newScript, signIn, signUp, titles } from '../desk/writer'
import { paragraphs, settled } from '../people'

/** Leaves words with the server and, after them, some that only this page has; gives the script's address. */
async function writeInAndOutOfReach(page: Page): Promise<string> {
  await paragraphs(page).first().click()
  await page.keyboard.type('the lamp turns. ')
  await settled(page)
  await page.context().setOffline(true)
  await page.keyboard.type('nobody sees it.')
  await page.getByLabel('Offline. Saved locally.').waitFor()
  return page.url()
}

test('words written before somebody signed out elsewhere are there after the next sign-in', async ({ page }) => {
  const email = await signUp(page)
  await newScript(page, 'Slack Water')
  const address = await writeInAndOutOfReach(page)
  await page.context().clearCookies()
  await page.context().setOffline(false)
  await expect(page.getByText('You have signed out in another window')).toBeVisible()
  await page.getByRole('button', { name: 'Sign in' }).click()
  await signIn(page, email)
  await page.waitForURL(address)
  await expect(paragraphs(page)).toHaveText(['the lamp turns. nobody sees it.'], { ignoreCase: true })
  await settled(page)
})

test('words for a script that was archived meanwhile wait until it is restored', async ({ page, browser, baseURL }) => {
  await signUp(page)
  await newScript(page, 'Night Ferry')
  const address = await writeInAndOutOfReach(page)

  const other = await (
    await browser.newContext({ baseURL, storageState: await page.context().storageState() })
  ).newPage()
  await other.goto('/desk/documents')
  const choose = async (item: string) => {
    await other.getByRole('button', { name: 'More actions' }).click()
    await other.getByRole('menuitem', { name: item }).click()
  }
  await choose('Archive')
  await expect(titles(other)).toHaveCount(0)

  await page.context().setOffline(false)
  await expect(page.getByText('This document is archived.')).toBeVisible()
  await expect(page).toHaveURL(/\/desk/)

  await other.getByRole('tab', { name: 'Archived' }).click()
  await choose('Unarchive')
  await expect(titles(other)).toHaveCount(0)
  await page.goto(address)
  await expect(paragraphs(page)).toHaveText(['the lamp turns. nobody sees it.'], { ignoreCase: true })
  await settled(page)
})

import { expect, type Page, test } from '@playwright/test'
import { findInMail } from '../desk/mailbox'
import { signIn } from '../desk/writer'
import { signUp } from '../people'

const password = 'six-oh-four'

async function openPage(page: Page, name: string): Promise<void> {
  await page.keyboard.press('ControlOrMeta+,')
  await page.getByRole('dialog').getByRole('button', { name }).click()
}

async function unlock(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Unlock' }).click()
  await page.getByLabel('Password').fill(password)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Sensitive settings unlocked')).toBeVisible()
}

test('who knows the password changes name, address and password; others can’t', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await openPage(page, 'Profile')
  const dialog = page.getByRole('dialog')
  await expect(dialog.getByRole('button', { name: 'Edit' })).toBeDisabled()
  await unlock(page)

  await dialog.getByRole('button', { name: 'Edit' }).click()
  await dialog.getByLabel('Display name').fill('Ida Varga')
  await page.keyboard.press('Enter')
  await expect(dialog.getByText('Ida Varga')).toBeVisible()

  const email = `ida.${crypto.randomUUID()}@example.org`
  await dialog.getByRole('button', { name: 'Change', exact: true }).click()
  await page.getByLabel('New email address').fill(email)
  await page.keyboard.press('Enter')
  const code = page.getByLabel('Confirmation code')
  await code.fill('000 000')
  await page.keyboard.press('Enter')
  await expect(page.getByText('This code is wrong or has expired.')).toBeVisible()
  await code.fill(await findInMail(email, 'Confirm your new address', /\d{6}(?=\.)/))
  await page.keyboard.press('Enter')
  await expect(dialog.getByText(email, { exact: true })).toBeVisible()

  const elsewhere = await (await browser.newContext({ baseURL: baseURL! })).newPage()
  await elsewhere.goto('/login')
  await signIn(elsewhere, email, password)
  await elsewhere.waitForURL(/desk/)

  await dialog.getByRole('button', { name: 'Password & Security' }).click()
  await expect(dialog.getByText('1 other active session')).toBeVisible()
  await dialog.getByRole('button', { name: 'Change', exact: true }).click()
  await page.getByLabel('New password').fill('neap and spring')
  await page.getByLabel('Confirm password').fill('neap or spring')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Passwords do not match.')).toBeVisible()
  await page.getByLabel('Confirm password').fill('neap and spring')
  await page.keyboard.press('Enter')
  await expect(dialog.getByText('No other active sessions')).toBeVisible()
})

test('whoever thinks better of signing out has left the settings', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await openPage(page, 'Profile')
  await expect(page).toHaveURL(/settings=/)
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out', exact: true }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(page).not.toHaveURL(/settings=/)
})

import { expect, test } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { linkInMail } from './mailbox'
import { newAddress, newScript, signIn, signUp } from './writer'

test('the link in the first mail confirms the address, once', async ({ page }) => {
  const email = await signUp(page)
  const link = await linkInMail(email, 'Confirm your email address')
  await page.goto(link)
  await expect(page.getByText('Email confirmed!')).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
  await page.goto(link)
  await expect(page.getByText('This link was used already')).toBeVisible()
})

test('in another browser the link asks for the password first', async ({ page, browser }) => {
  const email = await signUp(page)
  const elsewhere = await (await browser.newContext()).newPage()
  await elsewhere.goto(await linkInMail(email, 'Confirm your email address'))
  await expect(elsewhere.getByText('Please sign in first.')).toBeVisible()
  await signIn(elsewhere, email)
  await expect(elsewhere.getByText('Email confirmed!')).toBeVisible()
})

test('in another browser the link of a new account names its address, and leaves the choice', async ({
  page,
  browser,
}) => {
  const email = newAddress('Ida')
  await page.goto('/signup')
  await page.getByLabel('Email address').fill(email)
  await page.keyboard.press('Enter')
  const link = await linkInMail(email, 'Confirm your email address')
  const elsewhere = await (await browser.newContext()).newPage()
  await elsewhere.goto(link)
  await expect(elsewhere.getByRole('heading', { name: 'Is this you?' })).toBeFocused()
  await expect(elsewhere.getByText(email)).toBeVisible()
  await elsewhere.getByRole('button', { name: 'No, leave' }).click()
  await expect(elsewhere.getByRole('heading', { name: 'Start writing for free' })).toBeVisible()

  await elsewhere.goto(link)
  await elsewhere.getByRole('button', { name: 'Yes, this is my address' }).click()
  await expect(elsewhere.getByLabel('Your name')).toBeVisible()
  await expect(elsewhere.getByText(email)).toBeVisible()
})

test('a session that ends while somebody types loses nothing', async ({ page, browser }) => {
  const email = await signUp(page)
  await newScript(page, 'Slack Water')
  const type = async (text: string) => {
    await paragraphs(page).first().click()
    await page.keyboard.press('End')
    await page.keyboard.type(text)
  }
  await type('ext. harbour')
  await settled(page)
  await page.context().setOffline(true)

  const other = await (await browser.newContext()).newPage()
  await other.goto('/login')
  await other.getByRole('link', { name: 'Forgot password' }).click()
  await other.getByLabel('Email address').fill(email)
  await other.getByRole('button', { name: 'Send password reset email' }).click()
  await other.goto(await linkInMail(email, 'password'))
  await other.getByLabel('New password').fill('high water')
  await other.getByRole('button', { name: 'Save password' }).click()
  await expect(other.getByText('Your password is saved')).toBeVisible()

  await type(' wall')
  await page.context().setOffline(false)
  const dialog = page.getByRole('dialog', { name: 'Re-authenticate' })
  const password = dialog.getByLabel('Password')
  // It came while somebody wrote, and leaves them the keyboard until they press into it.
  await password.click()
  await password.fill('high water')
  await dialog.getByRole('button', { name: 'Re-authenticate' }).click()
  await expect(dialog).toBeHidden()
  await type(' - dawn')
  await settled(page)

  await other.goto('/login')
  await signIn(other, email, 'high water')
  await expect(other.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
  await other.goto(page.url())
  await expect(paragraphs(other)).toHaveText(['ext. harbour wall - dawn'], { ignoreCase: true })
})

import { expect, type Page } from '@playwright/test'

export const password = 'slack water'
const address = (name: string) => `${name.toLowerCase()}@${crypto.randomUUID()}.example`

/** Makes an account and stands on its desk. */
export async function signUp(page: Page, name = 'Ida'): Promise<string> {
  await page.goto('/signup')
  const email = await fillSignup(page, name)
  await page.getByRole('button', { name: 'Skip for now' }).click()
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
  return email
}

/** The form alone, for those who come by an invitation. */
export async function fillSignup(page: Page, name: string): Promise<string> {
  const email = address(name)
  await page.getByLabel('Email address').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Create an account' }).click()
  return email
}

export async function signIn(page: Page, email: string, typed = password): Promise<void> {
  await page.getByLabel('Email address').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(typed)
  await page.getByRole('button', { name: 'Sign in' }).click()
}

/** Makes a script by its dialog; its draft is open afterwards. */
export async function newScript(page: Page, title: string): Promise<void> {
  await page.goto('/desk/documents')
  await page.getByRole('complementary').getByRole('button', { name: 'New Script' }).click()
  await page.getByLabel('Title', { exact: true }).fill(title)
  await page.keyboard.press('Enter')
  await page.waitForURL(/\/drafts\//)
}

/** The scripts that the desk shows, from top to bottom. */
export const titles = (page: Page) => page.getByRole('main').getByRole('listitem').getByRole('link')

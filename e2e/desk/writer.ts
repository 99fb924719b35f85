import { expect, type Page } from '@playwright/test'
import { makeAccount } from '../people'

export const password = 'slack water'
export const newAddress = (name: string) => `${name.toLowerCase()}@${crypto.randomUUID()}.example`

/** Makes an account and stands on its desk. */
export async function signUp(page: Page, name = 'Ida'): Promise<string> {
  await page.goto('/signup')
  const email = newAddress(name)
  await makeAccount(page, email, password)
  await page.getByRole('button', { name: 'Skip for now' }).click()
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible()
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

/** Makes a project; its page is open afterwards. */
export async function newProject(page: Page, name: string): Promise<void> {
  await page.goto('/desk/projects')
  const main = page.getByRole('main')
  await main.getByRole('button', { name: 'New Project' }).click()
  await page.getByLabel('Project Name').fill(name)
  await page.keyboard.press('Enter')
  await expect(main.getByRole('heading', { name })).toBeVisible()
}

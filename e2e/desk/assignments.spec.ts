import { type Browser, expect, type Page, test } from '@playwright/test'
import { classroomOf } from '#server/testing/classrooms'
import type { TestClient } from '#server/testing/client'
import { newScript, paragraphs, settled, signUp } from '../people'

/** A teacher and her students, each in a browser of their own. */
async function classOf(browser: Browser, baseURL: string, teacher: string, ...students: string[]): Promise<Page[]> {
  const accounts: TestClient[] = []
  const pages: Page[] = []
  for (const name of students)
    pages.push(await signUp(browser, baseURL, name, async (account) => void accounts.push(account)))
  const enrol = async (account: TestClient) =>
    void classroomOf(process.env['VELMORA_DATA']!, [account, ...accounts], 'Writing for the screen')
  return [await signUp(browser, baseURL, teacher, enrol), ...pages]
}

test('an assignment is given, written, handed in and read in the application itself', async ({ browser, baseURL }) => {
  test.slow()
  const [ines, alva, oda] = (await classOf(browser, baseURL!, 'ines', 'alva', 'oda')) as [Page, Page, Page]
  await newScript(ines, 'Platform')
  await ines.keyboard.type('int. platform - night')
  await settled(ines)
  await ines.getByRole('button', { name: 'Go to Desk' }).click()
  await ines.getByRole('link', { name: 'Classrooms' }).click()
  await ines.getByRole('link', { name: 'Writing for the screen' }).click()
  await ines.getByRole('button', { name: 'Create assignment' }).click()
  const dialog = ines.getByRole('dialog')
  await dialog.getByLabel('Assignment title').fill('Eleven minutes')
  await dialog.locator('#assignment-template-kind').click()
  await ines.getByRole('option', { name: 'Script' }).click()
  await dialog.locator('#assignment-template-script').click()
  await ines.getByRole('option', { name: 'Platform' }).click()
  await dialog.getByRole('button', { name: 'Next' }).click()
  await dialog.getByRole('button', { name: 'Create' }).click()
  await ines.getByRole('link', { name: 'Eleven minutes' }).click()

  await alva.getByRole('button', { name: 'Start Assignment' }).click()
  await expect(paragraphs(alva)).toHaveText(['int. platform - night'], { ignoreCase: true })
  await alva.locator('#page-text-area [contenteditable=true]').first().click()
  await alva.keyboard.press('End')
  await alva.keyboard.press('Enter')
  await alva.keyboard.type('Nobody waits.')
  await settled(alva)

  await oda.getByRole('button', { name: 'Start a new script' }).waitFor()
  await newScript(oda, 'The 17:49')
  await oda.getByRole('button', { name: 'Export...' }).click()
  await oda.getByRole('menuitem', { name: 'Submit to assignment…' }).click()
  await oda.locator('#assignment-submission-picker').click()
  await oda.getByRole('option', { name: 'Eleven minutes' }).click()
  await oda.getByRole('dialog').getByRole('button', { name: 'Submit' }).click()
  // What the teacher sent goes with it.
  await oda
    .getByRole('dialog', { name: /You were sent a template/ })
    .getByRole('button', { name: 'Submit' })
    .click()
  await expect(oda.getByText('Work submitted to assignment.')).toBeVisible()

  await expect(ines.getByRole('link', { name: 'The 17:49' })).toBeVisible()
  // Whoever has begun hasn't handed in, and what a class writes isn't among the teacher's own.
  await ines.getByRole('link', { name: 'Scripts', exact: true }).click()
  await expect(ines.getByRole('link', { name: 'Platform' })).toHaveCount(1)
  await ines.getByLabel('Search scripts...').fill('Platform')
  await expect(ines.getByRole('link', { name: /^Platform \(Alva/ })).toBeVisible()
  await ines.getByRole('link', { name: 'Classrooms' }).click()
  await ines.getByRole('link', { name: 'Writing for the screen' }).click()
  await expect(ines.getByText('1 of 2 handed in · 1 begun')).toBeVisible()
  await ines.getByRole('link', { name: 'Eleven minutes' }).click()
  await ines.reload()
  await ines.locator('main').getByRole('link', { name: 'Platform' }).click()
  await expect(paragraphs(ines)).toHaveText(['int. platform - night', 'Nobody waits.'], { ignoreCase: true })
})

test('whom a teacher typed for an assignment and didn’t add is still there after a reload', async ({
  browser,
  baseURL,
}) => {
  const [ines] = (await classOf(browser, baseURL!, 'ines')) as [Page]
  const typed = 'late@example.com, later@example.com'
  const type = async (open: () => Promise<void>, field: string) => {
    await open()
    await ines.locator(field).fill(typed)
    await ines.reload()
    await open()
    await expect(ines.locator(field)).toHaveValue(typed)
  }
  await ines.getByRole('link', { name: 'Classrooms' }).click()
  await ines.getByRole('link', { name: 'Writing for the screen' }).click()
  await type(async () => {
    await ines.getByRole('button', { name: 'Create assignment' }).click()
    await ines.getByLabel('Assignment title').fill('Eleven minutes')
    await ines.getByRole('button', { name: 'Next' }).click()
  }, '#assignment-members')
  await ines.getByRole('dialog').getByRole('button', { name: 'Create' }).click()
  await ines.getByRole('link', { name: 'Eleven minutes' }).click()
  await type(() => ines.getByRole('button', { name: 'Manage Students' }).click(), '#assignment-add-members')
})

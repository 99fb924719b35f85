import { expect, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp } from '../people'

test('whoever came by the address of a draft finds other scripts and templates, too', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    await account.request('create-template', { name: 'Episode', kind: 'format', source: {} })
  })
  await newScript(page, 'Slack Water')
  await settled(page)
  await page.reload()
  await paragraphs(page).first().click()
  await expect.poll(() => page.evaluate(() => window.__vmSystem?.db.deskData !== undefined)).toBe(true)
  await page.keyboard.press('ControlOrMeta+k')
  await page.keyboard.type('slack')
  await expect(page.getByText('Open script')).toBeVisible()
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('apply template')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alertdialog').or(page.getByRole('dialog'))).toContainText('Apply formatting template')
})

test('Escape ends a block of the title page, and only then its dialog', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.goto(`${page.url()}?settings=title-page`)
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Based on...').click()
  await page.keyboard.type('A tide')
  await page.keyboard.press('Escape')
  await expect(dialog.getByRole('button', { name: 'A tide' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
})

import { expect } from '@playwright/test'
import { paragraphs } from '../people'
import { runCommand } from '../tools/writing-tools'
import { test } from './writer'

test('who writes drunk can only go forwards, and reads it all afterwards', async ({ document: page }) => {
  const { keyboard } = page
  await paragraphs(page).first().click()
  await keyboard.type('It was late. ')
  await runCommand(page, 'Write drunk')
  await expect(page.getByText('Keep writing...')).toBeVisible()
  await keyboard.type('Nobody spelt')
  await expect(page.locator('#page-text-area')).toHaveCSS('opacity', '0')
  await keyboard.press('Backspace')
  await expect(page.getByText("Don't worry about typos, keep going...")).toBeVisible()
  await keyboard.press('ArrowLeft')
  await keyboard.press('Control+A')
  await keyboard.type(' well.')
  await page.getByRole('button', { name: 'Exit & Review change' }).click()
  await expect(paragraphs(page).first()).toHaveText('It was late. Nobody spelt well.')
  await expect.poll(() => page.evaluate(() => String(getSelection()))).toBe('Nobody spelt well.')
})

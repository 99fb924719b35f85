import { expect } from '@playwright/test'
import { paragraphs, slowLine } from '../people'
import { test, typeLines } from './writer'

test('footnotes are found beside the text, and replaced with it', async ({ document: page }) => {
  // A shortcut that comes before the footnote's field comes after the letters for it.
  await slowLine(page, /assets\/(?!index-).*\.js/)
  await typeLines(page, 'The gauge was read every morning.')
  await page.keyboard.type('Nobody read it twice')
  await page.keyboard.press('ControlOrMeta+k')
  await page.keyboard.type('insert footnote')
  await page.keyboard.press('Enter')
  await page.keyboard.type('The gauge was wrong.')
  await page.keyboard.press('ControlOrMeta+f')
  await page.keyboard.type('gauge')
  const panel = page.getByRole('search', { name: 'Find and replace' })
  await expect(panel.getByRole('status').first()).toHaveText('1 of 2')
  await expect(panel.getByRole('button', { name: 'Footnotes 1' })).toBeVisible()
  await page.keyboard.press('ControlOrMeta+r')
  await page.keyboard.type('staff')
  await page.keyboard.press('Shift+Enter')
  await expect(panel).toContainText('Replaced 2 occurrences')
  await expect(paragraphs(page).first()).toHaveText('The staff was read every morning.')
  await expect(page.getByRole('tabpanel').getByText('The staff was wrong.')).toBeVisible()
})

import { expect } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { test } from './writer'

test('a document is exported from the desk: it opens, and the dialog asks how', async ({ document: page }) => {
  await paragraphs(page).first().click()
  await page.keyboard.type('It was late.')
  await settled(page)
  await page.goto('/desk/documents')
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Export' }).click()
  await expect(page.getByRole('dialog').getByRole('heading', { name: 'Export' })).toBeVisible()
  await expect(paragraphs(page).first()).toHaveText('It was late.')
})

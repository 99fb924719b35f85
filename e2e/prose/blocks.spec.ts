import { expect } from '@playwright/test'
import { ofKind, test } from './writer'

test('chapters are planned as blocks, and keys change their level in the book', async ({ document: page }) => {
  const { keyboard } = page
  await page.getByRole('tab', { name: 'Outline', exact: true }).click()
  const column = page.locator('.beat-board').getByRole('region', { name: 'Column 1' })
  await column.getByRole('button', { name: 'Add block' }).click()
  await keyboard.type('The island')
  await keyboard.press('Shift+Enter')
  await keyboard.type('Her room')
  await keyboard.press('Shift+Enter')
  await keyboard.type('The crossing')
  const block = (title: string) => column.locator('.beat-card', { hasText: title })
  await block('Her room').focus()
  await keyboard.press('Tab')
  await expect(block('Her room')).toBeFocused()
  await page.getByRole('tab', { name: 'Write', exact: true }).click()
  await expect(ofKind(page, 'heading-1')).toHaveText(['The island', 'The crossing'])
  await expect(ofKind(page, 'heading-2')).toHaveText(['Her room'])
  await ofKind(page, 'heading-1').first().click()
  await keyboard.press('Enter')
  await keyboard.type('It has no name.')
  await expect(ofKind(page, 'heading-1')).toHaveText(['The island', 'The crossing'])
  await expect(ofKind(page, 'general')).toHaveText(['It has no name.'])
})

import { expect, test } from '@playwright/test'
import { newScript, settled, signUp } from '../people'
import { keys, script } from './writing'

test('whoever comes back goes on writing where they stopped', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Tide Office')
  await keys(page, 'int. tide office - day', 'Enter', 'One room.', 'Enter', 'Forty years of ledgers.', 'ArrowUp', 'End')
  await settled(page)
  await page.getByRole('button', { name: 'Go to Desk' }).click()
  await page.getByRole('link', { name: 'Tide Office' }).click()
  await expect(page.getByRole('textbox', { name: 'Action' })).toBeFocused()
  await keys(page, ' One window.')
  await settled(page)
  await page.reload()
  await expect(page.getByRole('textbox', { name: 'Action' })).toBeFocused()
  await keys(page, ' No clock.')
  await expect
    .poll(() => script(page))
    .toEqual([
      'scene: Int. Tide office - day',
      'action: One room. One window. No clock.',
      'action: Forty years of ledgers.',
    ])
})

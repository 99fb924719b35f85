/*
 * Checks that a script opens with the caret where writing last stopped, whether the same page
 * returns to it or a second window opens it. After opening, no test clicks into the text: the
 * Action field must have the focus by itself, and the words typed next show the exact place.
 */
import { expect, test } from '@playwright/test'
import { newScript, settled, signUp } from '../people'
import { keys, script } from './writing'

test('whoever comes back goes on writing where they stopped', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Tide Office')
  // ArrowUp and End leave the caret behind "One room.", not in the last line, so merely jumping to
  // the end of the script would fail.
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

test('a window that was open before goes on where the other one stopped', async ({ browser, baseURL }) => {
  const first = await signUp(browser, baseURL!)
  await newScript(first, 'Tide Office')
  await keys(first, 'int. tide office - day', 'Enter', 'One room.', 'Enter', 'Forty years of ledgers.')
  await settled(first)
  const second = await first.context().newPage()
  await second.goto('/desk')
  const link = second.getByRole('link', { name: 'Tide Office' }).first()
  // The desk has to be loaded before the first window moves its caret; the second window then
  // holds a list older than the place it must open at.
  await link.waitFor()
  await keys(first, 'ArrowUp', 'End', ' One window.')
  await link.click()
  await expect(second.getByRole('textbox', { name: 'Action' })).toBeFocused()
  await keys(second, ' No clock.')
  await expect
    .poll(() => script(second))
    .toEqual([
      'scene: Int. Tide office - day',
      'action: One room. One window. No clock.',
      'action: Forty years of ledgers.',
    ])
})

/*
 * Walks the format checker through two faults that come from one typed tail: a bracketed aside
 * inside a speech, then a stray space. The second shows up only after the first has been mended,
 * so the steps must run in this order.
 */
import { expect, test } from '@playwright/test'
import { newScript, signUp } from '../people'
import { expectScript, scene, typeScene } from './writing-tools'

test('faults of form are found one by one and mended from the keyboard', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await page.keyboard.type(' (listens) No.')
  await page.getByRole('button', { name: 'More tools' }).click()
  await page.getByRole('menuitem', { name: 'Format Check' }).click()
  const panel = page.getByRole('region', { name: 'Format Check' })
  await expect(panel).toContainText('(1 of 1)')
  await expect(panel.getByRole('status')).toHaveText('Dialogue should not include parentheticals.')
  await page.keyboard.press('Control+Alt+Enter')
  await expect(panel.getByRole('status')).toHaveText('Lines should not start with spaces.')
  await panel.getByRole('button', { name: 'Delete the spaces' }).click()
  await expect(panel.getByRole('status')).toHaveText('No issues found.')
  // Only the space before "No." is deleted. The one typed before the bracket stays at the end of
  // the speech.
  await expectScript(page, [...scene.slice(0, 3), `${scene[3]} `, '(listens)', 'No.'])
})

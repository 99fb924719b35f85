/*
 * Two pages of one browser context, which share cookies and local storage, each begin a comment on
 * a script of their own and leave it unsent. Each page is then reloaded and must offer its own
 * words again as a new comment.
 */
import { expect, test } from '@playwright/test'
import { newScript, settled, signUp } from '../people'
import { keys } from './writing'

test('a comment that was begun in one window outlasts one that was begun in another', async ({ browser, baseURL }) => {
  const first = await signUp(browser, baseURL!)
  await newScript(first, 'Tide Office')
  await keys(first, 'One room.')
  await settled(first)
  const second = await first.context().newPage()
  await second.goto('/desk')
  await second.getByRole('complementary').getByRole('button', { name: 'New Script' }).click()
  await keys(second, 'Slack Water')
  await expect(second.getByLabel('Title', { exact: true })).toHaveValue('Slack Water')
  await keys(second, 'Enter')
  await second.locator('#page-text-area [contenteditable=true]:focus').waitFor()
  await keys(second, 'No wind.')
  await settled(second)
  // Neither text is followed by Enter, so what returns later is a draft.
  await keys(first, 'Control+Alt+m', 'Which one?')
  await keys(second, 'Control+Alt+m', 'Since when?')
  // Both drafts must stand complete before the first reload, or the two would not exist side by
  // side.
  await expect(first.locator('[contenteditable=true]:focus')).toHaveText('Which one?')
  await expect(second.locator('[contenteditable=true]:focus')).toHaveText('Since when?')
  for (const [page, words] of [
    [first, 'Which one?'],
    [second, 'Since when?'],
  ] as const) {
    await page.reload()
    await expect(page.getByRole('region', { name: 'New comment' })).toContainText(words)
  }
})

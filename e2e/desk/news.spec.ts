import { expect, test } from '@playwright/test'
import { signUp } from '../people'

test('what is new is told once after an update, unless somebody wants to look for it themselves', async ({
  browser,
  baseURL,
}) => {
  const wantsNews = (releaseNotesLastSeen: number) => (account: Parameters<Parameters<typeof signUp>[3] & {}>[0]) =>
    account
      .request('save-user-settings', { changes: [[['releaseNotesLastSeen'], releaseNotesLastSeen]] })
      .then(() => undefined)
  const page = await signUp(browser, baseURL!, 'ida', wantsNews(Date.parse('2026-01-01')))
  const news = page.getByRole('dialog', { name: /What's new\?/ })
  await expect(news.getByText('From the first line to the last')).toBeVisible()
  await news.getByRole('checkbox', { name: 'Show after updates' }).click()
  await news.getByRole('button', { name: 'Close' }).click()
  await page.reload()
  await page.getByRole('button', { name: "What's new?" }).click()
  await expect(news.getByRole('checkbox')).not.toBeChecked()
})

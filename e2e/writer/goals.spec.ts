/*
 * Checks that the tools around the text, such as the sprint timer, breaks, side tabs and focus
 * mode, neither take the caret away nor lock the writer out. The first test scatters one sentence
 * over many clicks on such tools and finally compares the whole line. The second follows one tab
 * of the bar in and out of view as the pointer and the connection change.
 */
import { expect, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'
import { keys } from './writing'

test('a sprint, quiet and a break: whoever writes goes on in the same line', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await keys(page, 'ext. ferry - day', 'Enter', 'The ')
  await page.getByRole('tab', { name: 'Stash' }).click()
  // Typed right after a click on a tab, without a click back into the text: it must continue "The
  // ".
  await keys(page, 'band')
  await page.getByRole('button', { name: 'Sprint timer' }).click()
  await page.getByRole('button', { name: 'Every day' }).click()
  await page.getByRole('button', { name: '25', exact: true }).click()
  await page.getByRole('button', { name: 'Focus mode' }).click()
  // Control+ArrowLeft puts the caret before "plays", so that "still " later lands inside the line
  // and not at its end.
  await keys(page, ' plays', 'Control+ArrowLeft')
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeHidden()
  // The minutes may read 25 or 24, as the clock is already running.
  const clock = page.getByRole('button', { name: /Sprint timer 2[45]:\d\d/ })
  await clock.click()
  await page.getByRole('button', { name: 'Take a break' }).click()
  await page.getByRole('button', { name: '5min' }).click()
  await expect(page.getByRole('heading', { name: /You are on break for another [45]:\d\d/ })).toBeVisible()
  // "xx" is typed during the break and must not reach the script; after Escape the caret is still
  // before "plays".
  await keys(page, 'xx', 'Escape', 'still ')
  await expect(paragraphs(page)).toHaveText(['ext. ferry - day', 'The band still plays'], { ignoreCase: true })
  await page.reload()
  await paragraphs(page).first().waitFor()
  // Focus mode outlasts the reload.
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeHidden()
  await page.getByRole('button', { name: 'Exit focus mode' }).click()
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeVisible()
  await clock.click()
  await expect(page.getByText('1 day in a row')).toBeVisible()
})

test('focus mode shuts nobody in: the bar, the tools and the panels come to the pointer', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.press('Control+d')
  const beats = page.getByRole('tab', { name: 'Beats' })
  await expect(beats).not.toBeInViewport({ ratio: 0.9 })
  await page.mouse.move(700, 2)
  await expect(beats).toBeInViewport({ ratio: 0.9 })
  await page.mouse.move(700, 400)
  await expect(beats).not.toBeInViewport({ ratio: 0.9 })
  // The pointer stays in the middle of the page, so the lost connection alone has to bring the bar
  // back.
  await page.context().setOffline(true)
  await expect(beats).toBeInViewport({ ratio: 0.9 })
  await page.context().setOffline(false)
  await page.getByRole('button', { name: 'Pin Sidebar' }).first().click()
  await expect(page.getByRole('button', { name: 'Focus mode' })).toBeVisible()
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeVisible()
})

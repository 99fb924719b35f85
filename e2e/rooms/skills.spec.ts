/*
 * Follows a writer through the Skills tab, once with a lesson that points at a real button and
 * once with a film. The lesson has to keep its place through typing, a resized window and a
 * reload, and `isAround` measures that the ring stays with its button. The film has to play both
 * in a dialog and on its own page, and closing the dialog brings up the next skill.
 */
import { expect, type Locator, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'

/** The ring lies around it, wherever it is now. */
const isAround = (ring: Locator, target: Locator) =>
  expect
    .poll(async () => {
      const [outer, inner] = [await ring.boundingBox(), await target.boundingBox()]
      // The ring starts two pixels above and left of its target: with the target at x 100 and the
      // ring at 98, 98 + 2 - 100 gives 0. A missing box gives `null`, and the poll tries again.
      // Size is not compared.
      return outer && inner && [outer.x + 2 - inner.x, outer.y + 2 - inner.y].map(Math.round)
    })
    .toEqual([0, 0])

test('a lesson follows its writer by click and by key, and nobody stops writing for it', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    await account.request('save-user-settings', { changes: [[['skills', 'productivity-features'], true]] })
  })
  await newScript(page, 'Slack Water')
  await page.keyboard.type('ext. ferry - day')
  await page.getByRole('tab', { name: 'Skills' }).click()
  await page.getByRole('button', { name: 'Turn on focus-mode' }).click()
  const guide = page.getByRole('region', { name: 'Guide' })
  await expect(guide).toContainText('Press this')
  // Nothing clicks back into the text: "day" becomes "daybreak" only if the guide left focus and
  // caret where they were.
  await page.keyboard.type('break')
  await expect(paragraphs(page)).toHaveText(['ext. ferry - daybreak'], { ignoreCase: true })

  const ring = page.locator('[data-slot=guide-ring]')
  const button = page.locator('#focus-mode-btn')
  await isAround(ring, button)
  await page.setViewportSize({ width: 1100, height: 700 })
  await isAround(ring, button)
  await button.click()
  await expect(guide).toContainText('brings everything back')
  await page.reload()
  await expect(guide).toContainText('brings everything back')
  await isAround(ring, button)
  // The button turned the mode on, and the key now turns it off, which ends the lesson.
  await page.keyboard.press('ControlOrMeta+d')
  await expect(guide).toBeHidden()
  await page.reload()
  await page.setViewportSize({ width: 1440, height: 900 })
  await page.getByRole('tab', { name: 'Skills' }).click()
  await expect(page.getByRole('button', { name: 'Sprint Timer and Word Count goals' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Turn on focus-mode' })).toBeHidden()
})

test('a film plays in a dialog and on its own page, and what it leads to is offered then', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.getByRole('tab', { name: 'Skills' }).click()
  const next = page.getByRole('button', { name: 'Switch to the outlining board' })
  const film = page.getByRole('button', { name: 'How to Use Blocks' })
  await expect(film).toBeVisible()
  await expect(next).toBeHidden()
  await film.click()
  const dialog = page.getByRole('dialog', { name: 'How to Use Blocks' })
  await expect(dialog.locator('video')).toHaveJSProperty('paused', false)
  await expect(dialog.getByRole('status')).toHaveText(/\w/)
  // A track that is `showing` is drawn by the browser over the picture, while a `hidden` one still
  // runs but is not drawn. In the dialog the words stand in the status element beside the video,
  // which full screen does not show.
  const wordsOver = () => dialog.locator('video').evaluate((video: HTMLVideoElement) => video.textTracks[0]!.mode)
  await dialog.locator('video').evaluate((video) => video.requestFullscreen())
  await expect.poll(wordsOver).toBe('showing')
  await page.evaluate(() => document.exitFullscreen())
  await expect.poll(wordsOver).toBe('hidden')
  await page.keyboard.press('Escape')
  await expect(next).toBeVisible()

  await page.goto('/help/beats')
  await page.getByRole('link', { name: 'Watch it' }).click()
  await expect(page).toHaveTitle('Plan the story with beats')
  await expect(page.locator('video')).toHaveJSProperty('paused', false)
  await page.goto('/film.html?video_id=../x&title=<b>x</b>')
  // Tags in the `title` parameter stay readable characters of the page's title.
  await expect(page).toHaveTitle('<b>x</b>')
  await expect(page.locator('body')).toHaveText('')
})

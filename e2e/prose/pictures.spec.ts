/*
 * Follows a picture from the moment it is chosen until it is stored, with the upload held back by
 * the test. While it is held, the writer types on and moves to another document; then it is let go
 * and has to turn up in the first document, not in the open one. Back there, a second picture is
 * added, undone and redone.
 */
import { expect, type Page, type Request } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { keys } from '../writer/writing'
import { test } from './writer'

/** A grey picture of the sea. */
async function chooseSea(page: Page): Promise<void> {
  const drawn = await page.evaluate(() => {
    const sea = Object.assign(document.createElement('canvas'), { width: 600, height: 200 })
    sea.getContext('2d')?.fillRect(0, 100, 600, 100)
    // Drops the “data:image/png;base64” prefix, as only what follows the comma can be decoded into
    // the file's bytes.
    return sea.toDataURL('image/png').split(',')[1]!
  })
  await page.getByRole('button', { name: 'Add Image' }).click()
  const file = { name: 'sea.png', mimeType: 'image/png', buffer: Buffer.from(drawn, 'base64') }
  await page.getByRole('dialog', { name: 'Add Image' }).locator('input[type=file]').setInputFiles(file)
}

/**
 * Tells uploads from other requests to the same address; a request without a content type counts
 * as none.
 */
const isUpload = (request: Request) => request.headers()['content-type']?.startsWith('multipart/') === true

test('a picture shows at once while one writes on, and arrives in its own document, whichever is open by then', async ({
  document: page,
}) => {
  const stored = page.locator('.kind-image img[src*="/images/scripts/"]')
  const coming = page.locator('.kind-image img[src^="blob:"]')
  let arrive: () => void = () => undefined
  const mayArrive = new Promise<void>((resolve) => (arrive = resolve))
  // Holds uploads alone, so that text can still be saved. Once arrive has been called the promise
  // stays resolved, and the second picture passes without a wait.
  await page.route('**/data', async (route) => {
    if (isUpload(route.request())) await mayArrive
    await route.continue()
  })
  await page.keyboard.type('The sea')
  await chooseSea(page)
  await coming.waitFor()
  await page.keyboard.type(' at dawn.')
  await expect(paragraphs(page).first()).toHaveText('The sea at dawn.')
  await settled(page)
  const address = page.url()

  await page.getByRole('button', { name: 'Go to Desk' }).click()
  await page
    .getByRole('button', { name: /new document/i })
    .first()
    .click()
  await page.waitForURL((url) => url.href.includes('/drafts/') && url.href !== address)
  await page.locator('#page-text-area [contenteditable=true]:focus').waitFor()
  await page.keyboard.type('Another one.')
  // Listens before the upload is let go, so that its answer can't slip by.
  const answered = page.waitForResponse((response) => isUpload(response.request()))
  arrive()
  await answered
  await settled(page)
  await expect(page.locator('.kind-image')).toHaveCount(0)

  await page.goto(address)
  await stored.waitFor()
  await paragraphs(page).first().click()
  await chooseSea(page)
  await expect(stored).toHaveCount(2)
  await keys(page, 'Control+z')
  await expect(page.locator('.kind-image')).toHaveCount(1)
  await keys(page, 'Control+Shift+z')
  // Both have to show their stored address again, not a blob that lives only in the page.
  await expect(stored).toHaveCount(2)
})

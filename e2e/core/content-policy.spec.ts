/*
 * Starts a server of its own for each edition, with captcha and Google sign-in configured, and
 * walks through signing up, writing, pasting, settings and export. Meanwhile every breach of the
 * content policy that the browser reports is gathered in one list, which must still be empty at
 * the end. A forbidden image is then loaded to prove that the list would have filled.
 */
import { expect, type Page, test } from '@playwright/test'
import { newAddress, password } from '../desk/writer'
import { OwnServer } from '../drafts/own-server'
import { makeAccount, paragraphs } from '../people'

const dot =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/** Everything that the page wanted and its policy forbade. */
async function violations(page: Page): Promise<string[]> {
  // The array is returned while still empty and goes on filling afterwards, so the caller has to
  // keep this same array and look at it late.
  const found: string[] = []
  // The function and the listener are set up on the context before the first page is opened. They
  // then exist in each new document before its own scripts run, and early violations are caught
  // too.
  await page.context().exposeFunction('tellViolation', (what: string) => found.push(what))
  await page
    .context()
    .addInitScript(() =>
      addEventListener('securitypolicyviolation', ({ violatedDirective, blockedURI, sourceFile, lineNumber }) =>
        (window as unknown as { tellViolation(what: string): void }).tellViolation(
          `${violatedDirective}: ${blockedURI} by ${sourceFile}:${lineNumber}`,
        ),
      ),
    )
  // The console is a second source, so one violation may be listed twice. That does no harm,
  // because the list is only compared with an empty one or searched for a word.
  page.on('console', (message) => {
    if (/Content Security Policy/i.test(message.text())) found.push(message.text())
  })
  return found
}

const paste = (page: Page, html: string) =>
  page.evaluate((text) => {
    // Builds the clipboard contents by hand, so the system clipboard isn't needed. The event goes
    // to the focused element, which means that the text must have been clicked into before.
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', text)
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    document.activeElement!.dispatchEvent(event)
  }, html)

test.describe('with everything switched on the page does nothing that its policy forbids', () => {
  for (const edition of ['velmora', 'quorvel'])
    test(edition, async ({ page }) => {
      test.slow()
      const server = new OwnServer({
        VELMORA_EDITION: edition,
        VELMORA_CAPTCHA_KEY: 'test',
        VELMORA_GOOGLE_ID: 'x',
        VELMORA_GOOGLE_SECRET: 'x',
      })
      await server.start()
      try {
        const found = await violations(page)
        await page.goto(`${server.url}/signup`)
        await page.getByLabel('I am a person').check()
        await makeAccount(page, newAddress('Ida'), password)
        await page.getByRole('button', { name: 'Skip for now' }).click()
        await page.getByRole('heading', { name: 'Dashboard' }).waitFor()

        await page.goto(`${server.url}/desk/documents`)
        await page
          .getByRole('complementary')
          .getByRole('button', { name: /^New (Script|Document)$/ })
          .click()
        await page.getByLabel('Title', { exact: true }).fill('Slack Water')
        await page.keyboard.press('Enter')
        await page.waitForURL(/\/drafts\//)
        await paragraphs(page).first().click()
        await page.keyboard.type('The watter rises. ')
        // The pasted piece carries an image as a data address and an inline style, both of which a
        // content policy can forbid.
        await paste(page, `<p>A lamp.</p><img src="${dot}"><p style="color: red">Its light.</p>`)
        await expect(page.getByText('Its light.')).toBeVisible()
        if (edition === 'quorvel') await expect(page.locator('#page-text-area img').first()).toBeVisible()

        await page.keyboard.press('ControlOrMeta+,')
        for (const name of ['Profile', 'Security']) await page.getByRole('dialog').getByRole('button', { name }).click()
        await page.keyboard.press('Escape')
        await page.keyboard.press('ControlOrMeta+e')
        await page.getByRole('dialog').waitFor()
        // Must come before the forbidden image below, which adds an entry of its own to the same
        // list.
        expect(found).toEqual([])

        // The same eyes do see what is forbidden.
        await page.evaluate(() =>
          document.body.append(Object.assign(new Image(), { src: 'https://example.org/x.png' })),
        )
        // The report arrives some time after the image was added, so the check is repeated until
        // the list names the directive.
        await expect(() => expect(found.join()).toContain('img-src')).toPass()
      } finally {
        // Stands in a finally block so that a failed step doesn't leave the server process
        // running.
        await server.stop('SIGKILL')
      }
    })
})

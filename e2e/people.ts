import { readFileSync } from 'node:fs'
import { type Browser, type BrowserContext, expect, type Page, test } from '@playwright/test'
import { encode } from '#protocol'
import { TestClient } from '#server/testing/client'

let count = 0
export const usualPassword = 'six-oh-four'

/** Signs up on the page that asks for it, leaves the letter for later and chooses a password. */
export async function makeAccount(page: Page, email: string, password: string): Promise<void> {
  await page.getByLabel('Email address').fill(email)
  await page.getByRole('button', { name: 'Create an account' }).click()
  await page.getByRole('button', { name: 'Skip for now' }).click()
  await page.getByLabel('Your password').fill(password)
  await page.getByRole('button', { name: 'Agree & Continue' }).click()
}

const journeyOf = new WeakMap<BrowserContext, string>()
const journeyNow = () => `${test.info().testId} ${test.info().retry}`

/** What earlier journeys left open in this browser would take time from this one. */
async function closeEarlierWindows(browser: Browser): Promise<void> {
  const journey = journeyNow()
  for (const context of browser.contexts())
    if ((journeyOf.get(context) ?? journey) !== journey) await context.close()
    else journeyOf.set(context, journey)
}

/** What the browser keeps of somebody who has signed in there. */
async function signedIn(account: TestClient, baseURL: string) {
  const manner = { path: '/', expires: -1, httpOnly: true, secure: false, sameSite: 'Lax' } as const
  const domain = new URL(baseURL).hostname
  const cookies = Array.from(account.cookies, ([name, value]) => ({ name, value, domain, ...manner }))
  const kept = { 'current-account': await account.query('current-account'), 'has-logged-in': true }
  const localStorage = Object.entries(kept).map(([name, value]) => ({ name, value: encode(value) }))
  return { cookies, origins: [{ origin: baseURL, localStorage }] }
}

/**
 * A new account in a browser of its own, on the desk. Whoever wants to see the way there uses the pages themselves.
 * `prepare`: what the account has done before.
 */
export async function signUp(
  browser: Browser,
  baseURL: string,
  name = 'ida',
  prepare?: (account: TestClient) => Promise<void>,
): Promise<Page> {
  await closeEarlierWindows(browser)
  const email = `${name}.${process.pid}.${++count}.${Date.now()}@example.org`
  const account = await new TestClient(baseURL).signUp(email, usualPassword)
  await account.request('save-user-settings', { changes: [[['welcome', 'setupDone'], true]] })
  await prepare?.(account)
  const context = await browser.newContext({ baseURL, storageState: await signedIn(account, baseURL) })
  journeyOf.set(context, journeyNow())
  const page = await context.newPage()
  await page.goto('/desk')
  await page.getByRole('main').waitFor()
  return page
}

/** A new script, open, with the caret in its first line. */
export async function newScript(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: 'Start a new script' }).click()
  await page.getByLabel('Title', { exact: true }).fill(title)
  await page.getByRole('button', { name: 'Create script' }).click()
  await page.waitForURL('**/drafts/**')
  await page.locator('#page-text-area [contenteditable=true]:focus').waitFor()
}

/** Heading, action, character, parenthetical and dialogue, typed as a writer would: the keyboard gives the elements. */
export async function typeScene({ keyboard }: Page, scene: readonly string[]): Promise<void> {
  const [heading, action, character, parenthetical, dialogue] = scene
  await keyboard.type(heading!)
  await keyboard.press('Enter')
  await keyboard.type(action!)
  await keyboard.press('Enter')
  await keyboard.press('Tab')
  await keyboard.type(character!)
  await keyboard.press('Enter')
  await keyboard.type(parenthetical!.slice(0, -1))
  await keyboard.press('Enter')
  await keyboard.type(dialogue!)
}

/** Whatever the page hasn't loaded or been answered yet comes late. */
export const slowLine = (page: Page, what: string | RegExp) =>
  page.route(what, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 700))
    await route.continue()
  })

/** A file from the writer's own machine becomes a script. */
export async function dropOnDesk(page: Page, name: string, text: string): Promise<void> {
  await page.goto('/desk')
  await page.getByRole('heading', { name: 'Dashboard' }).waitFor()
  const dataTransfer = await page.evaluateHandle(
    ([name, text]) => {
      const transfer = new DataTransfer()
      transfer.items.add(new File([text!], name!))
      return transfer
    },
    [name, text],
  )
  for (const event of ['dragover', 'drop']) await page.dispatchEvent('#app', event, { dataTransfer })
  await page.waitForURL('**/drafts/**')
  await paragraphs(page).first().waitFor()
}

/** The drawn paragraphs of the script, each with its text. */
export const paragraphs = (page: Page) => page.locator('#page-text-area .paragraph-text')

export const settled = (page: Page) => page.locator('#connection-status[aria-label="Saved and synced."]').waitFor()

/** The same writer on another machine, with the same script open. */
export async function elsewhere(browser: Browser, page: Page, address = page.url()): Promise<Page> {
  const context = await browser.newContext({ storageState: await page.context().storageState() })
  const other = await context.newPage()
  await other.goto(address)
  await paragraphs(other).first().waitFor()
  return other
}

/** Somebody else, in a browser of their own, who came into the open script by its link. */
export async function invited(
  browser: Browser,
  baseURL: string,
  page: Page,
  name = 'sam',
  prepare?: (account: TestClient) => Promise<void>,
): Promise<Page> {
  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  await page.getByRole('button', { name: 'Create new link' }).click()
  await page.getByRole('button', { name: 'Create link' }).click()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: 'Copy link' }).click()
  const link = await page.evaluate(() => navigator.clipboard.readText())
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  const other = await signUp(browser, baseURL, name, prepare)
  await other.goto(link)
  await other.getByRole('button', { name: 'Accept Invitation' }).click()
  await paragraphs(other).first().waitFor()
  return other
}

/** Presses the dialog's button and fetches the file; the browser shows it in a window of its own. */
export async function exportedFile(page: Page): Promise<Buffer> {
  const answered = page.waitForResponse(/\/export$/)
  const shown = page.waitForEvent('popup')
  await page.getByRole('dialog').getByRole('button', { name: 'Export', exact: true }).click()
  const [address] = /https?:[^"]+\/exports\/[^"]+/.exec(await (await answered).text()) ?? []
  const file = await page.request.get(address!)
  await shown
  return file.body()
}

/** The open script as a Final Draft file, by the dialog. */
export async function finalDraftFile(page: Page): Promise<{ name: string; text: string }> {
  await page.keyboard.press('ControlOrMeta+e')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('tab', { name: 'Final Draft' }).click()
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Export' }).click(),
  ])
  await expect(dialog).toBeHidden()
  return { name: download.suggestedFilename(), text: readFileSync(await download.path(), 'utf8') }
}

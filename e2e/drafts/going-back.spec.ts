import { expect, type Page, test } from '@playwright/test'
import { elsewhere, makeAccount, newScript, paragraphs, settled, signUp } from '../people'
import { OwnServer } from './own-server'

const server = new OwnServer()

test.beforeEach(() => server.start())
test.afterEach(() => server.stop('SIGKILL'))

const goOn = async (page: Page, text: string) => {
  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.type(text)
}

/** A page may wait half a minute before it tries the server again. */
const shows = (page: Page, text: string) =>
  expect(paragraphs(page)).toHaveText([text], { ignoreCase: true, timeout: 40_000 })

test('what was written after a backup outlives the way back to it, in every window', async ({ browser }) => {
  const page = await signUp(browser, server.url)
  await newScript(page, 'Low Water')
  await page.keyboard.type('Before')
  await settled(page)
  const copy = server.backUp()
  await page.keyboard.type(', between')
  await settled(page)
  const away = await elsewhere(browser, page)
  await away.context().setOffline(true)
  await goOn(away, ', far away')

  await server.stop('SIGTERM')
  server.goBackTo(copy)
  await server.start()
  await shows(page, 'Before')
  await goOn(page, ', after')
  await settled(page)
  await away.context().setOffline(false)
  await shows(away, 'Before, after')

  for (const [window, words, kept] of [
    [away, 'Before, between, far away', 2],
    [page, 'Before, between', 1],
  ] as const) {
    await window.getByRole('button', { name: 'Show' }).click()
    const reopen = window.getByRole('button', { name: 'Open as new script' })
    await expect(reopen).toHaveCount(kept)
    await reopen.first().click()
    await shows(window, words)
  }
})

test('a script that was begun after the backup comes back from the browser, although nobody has it open', async ({
  browser,
}) => {
  const page = await signUp(browser, server.url)
  const copy = server.backUp()
  await newScript(page, 'Neap Tide')
  await page.keyboard.type('Nobody else has this')
  await settled(page)
  await page.getByRole('button', { name: 'Go to Desk' }).click()
  await page.waitForURL('**/desk**')
  await server.stop('SIGTERM')
  server.goBackTo(copy)
  await server.start()
  await page.getByRole('button', { name: 'Show' }).click({ timeout: 60_000 })
  await page.getByRole('button', { name: 'Open as new script' }).click()
  await shows(page, 'Nobody else has this')
})

test('whoever signed up after the backup does so again, and has their script', async ({ browser }) => {
  const copy = server.backUp()
  const page = await (await browser.newContext({ baseURL: server.url })).newPage()
  const makeOwnAccount = async () => {
    await page.goto('/signup')
    await makeAccount(page, 'nele@example.org', 'six-oh-four')
  }
  await makeOwnAccount()
  await page.getByRole('button', { name: 'Skip for now' }).click()
  await newScript(page, 'First Light')
  await page.keyboard.type('All that Nele has')
  await settled(page)
  await server.stop('SIGTERM')
  server.goBackTo(copy)
  await server.start()
  await page.getByRole('button', { name: 'Sign in' }).click({ timeout: 40_000 })
  await makeOwnAccount()
  await page.waitForURL('**/desk**')
  await page.getByRole('button', { name: 'Show' }).click()
  await page.getByRole('button', { name: 'Open as new script' }).click()
  await shows(page, 'All that Nele has')
})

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
const shows = (page: Page, text: string) => expect(paragraphs(page)).toHaveText([text], { ignoreCase: true })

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
  await page.getByRole('button', { name: 'Show' }).click()
  await page.getByRole('button', { name: 'Open as new script' }).click()
  await shows(page, 'Nobody else has this')
})

test('whoever signed up after the backup does so again, and has their script, wherever they were', async ({
  browser,
}) => {
  const copy = server.backUp()
  const makeOwnAccount = async (page: Page, email: string) => {
    await page.goto('/signup')
    await makeAccount(page, email, 'six-oh-four')
  }
  const places: Readonly<Record<string, (page: Page) => Promise<unknown>>> = {
    'in it': async () => undefined,
    'on the desk': (page) => page.getByRole('button', { name: 'Go to Desk' }).click(),
    // What was written a moment ago is on no disk yet.
    'gone at once': (page) => page.goto('/desk'),
  }
  const people = await Promise.all(
    Object.entries(places).map(async ([place, leave], index) => {
      const page = await (await browser.newContext({ baseURL: server.url })).newPage()
      const email = `nele${index}@example.org`
      await makeOwnAccount(page, email)
      await page.getByRole('button', { name: 'Skip for now' }).click()
      await newScript(page, `Light ${place}`)
      await page.keyboard.type(`All that was written ${place}`)
      await settled(page)
      await leave(page)
      return { page, email, place }
    }),
  )
  await server.stop('SIGTERM')
  server.goBackTo(copy)
  await server.start()
  for (const { page, email, place } of people) {
    await expect(page.getByText('The server went back to an earlier copy of its data')).toBeVisible()
    await page.getByRole('button', { name: 'Sign in' }).click()
    await page.waitForURL('**/login')
    await makeOwnAccount(page, email)
    await page.waitForURL('**/desk**')
    await page.getByRole('button', { name: 'Show', exact: true }).click()
    await expect(page.getByText(`Light ${place}`)).toBeVisible()
    await page.getByRole('button', { name: 'Open as new script' }).click()
    await shows(page, `All that was written ${place}`)
  }
})

import { expect, type Page, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'
import { OwnServer } from './own-server'

const server = new OwnServer()

test.beforeEach(() => server.start())
test.afterEach(() => server.stop('SIGKILL'))

/** A page may wait half a minute before it tries the server again. */
const shows = (page: Page, lines: string[]) => expect(paragraphs(page)).toHaveText(lines, { ignoreCase: true })

test('three go on writing while the network of one fails, and then the server', async ({ browser }) => {
  const one = await signUp(browser, server.url)
  await newScript(one, 'Storm Log')
  await one.keyboard.type('one')
  for (const name of ['two', 'three']) {
    await one.keyboard.press('Enter')
    await one.keyboard.type(name)
  }
  await settled(one)
  const pages = [one, await elsewhere(browser, one), await elsewhere(browser, one)]
  const text = ' writes on through the night'
  const write = async (page: Page, line: number) => {
    await paragraphs(page).nth(line).click()
    await page.keyboard.press('End')
    await page.keyboard.type(text, { delay: 120 })
  }
  const writing = Promise.all(pages.map(write))
  const network = pages[1]!.context()
  await network.setOffline(true)
  await one.waitForTimeout(1000)
  await network.setOffline(false)
  await server.stop('SIGKILL')
  await one.waitForTimeout(500)
  await server.start()
  await writing
  for (const page of pages)
    await shows(
      page,
      ['one', 'two', 'three'].map((name) => name + text),
    )
})

test('a server that restarts says so first, and gets what was written meanwhile', async ({ browser }) => {
  const page = await signUp(browser, server.url)
  await newScript(page, 'Slipway')
  await page.keyboard.type('The tide')
  await settled(page)
  const stopped = server.stop('SIGTERM')
  await expect(page.getByText(/The server restarts in \d seconds/)).toBeVisible()
  await page.keyboard.type(' waits')
  await stopped
  await page.keyboard.type(' for nobody.')
  await server.start()
  await shows(await elsewhere(browser, page), ['The tide waits for nobody.'])
})

import { type BrowserContext, expect, type Page, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'

const pageFiles = new Set(['document', 'script', 'stylesheet', 'font', 'image'])

/** The page's own files still come, as from a program on this machine; no word gets through to the server. */
async function cutNetwork(context: BrowserContext): Promise<void> {
  await context.route('**/*', async (route) => {
    const request = route.request()
    const isPage = pageFiles.has(request.resourceType()) || request.url().endsWith('/client-config.edn')
    await (isPage ? route.fulfill({ response: await route.fetch() }) : route.abort('internetdisconnected'))
  })
  // To a page that came this way its own server is a stranger on the local network.
  await context.grantPermissions(['local-network-access'])
  await context.setOffline(true)
}

async function findNetwork(context: BrowserContext): Promise<void> {
  await context.unrouteAll({ behavior: 'wait' })
  await context.setOffline(false)
}

const menuOf = async (page: Page, entry: string): Promise<void> => {
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}

test('a script that was made available offline opens without a network, also after a reload', async ({
  browser,
  baseURL,
}) => {
  const first = await signUp(browser, baseURL!)
  await newScript(first, 'Night Ferry')
  await first.keyboard.type('The lamp turns. ')
  await settled(first)

  const context = await browser.newContext({ baseURL: baseURL!, storageState: await first.context().storageState() })
  const page = await context.newPage()
  await page.goto('/desk/documents')
  await menuOf(page, 'Make available offline')
  await expect(page.getByRole('img', { name: 'Available offline' })).toBeVisible()

  await first.keyboard.type('It is late. ')
  await settled(first)
  await page.reload()
  await menuOf(page, 'Sync latest')
  await page.getByRole('button', { name: 'More actions' }).click()
  await expect(page.getByRole('menuitem', { name: 'Sync latest' })).toBeHidden()
  await page.keyboard.press('Escape')
  await first.close()

  await cutNetwork(context)
  await page.reload()
  await expect(page.getByRole('img', { name: 'Available offline' })).toBeVisible()
  await page.getByRole('link', { name: 'Night Ferry' }).click()
  await expect(paragraphs(page)).toHaveText(['The lamp turns. It is late. '], { ignoreCase: true })
  await paragraphs(page).first().click()
  await page.keyboard.press('End')
  await page.keyboard.type('Nobody sees it.')
  await page.getByLabel('Offline. Saved locally.').waitFor()

  await findNetwork(context)
  await settled(page)
  const other = await browser.newContext({ baseURL: baseURL!, storageState: await context.storageState() })
  const reader = await other.newPage()
  await reader.goto(page.url())
  await expect(paragraphs(reader)).toHaveText(['The lamp turns. It is late. Nobody sees it.'], { ignoreCase: true })
})

test('the first page names scripts with work that lies on this machine alone, until it is at the server', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Night Ferry')
  await page.keyboard.type('The lamp turns. ')
  await settled(page)
  await cutNetwork(page.context())
  await page.keyboard.type('Nobody sees it.')
  await page.getByLabel('Offline. Saved locally.').waitFor()
  const address = page.url()
  await page.getByRole('button', { name: 'Go to Desk' }).click()
  const waiting = page.getByRole('region', { name: 'Unsynced changes' })
  await expect(waiting.getByRole('link')).toHaveText(['Night Ferry'])

  await findNetwork(page.context())
  await expect(page.getByRole('heading', { name: 'Recently edited' })).toBeVisible()
  await expect(waiting).toBeHidden()
  const reader = await elsewhere(browser, page, address)
  await expect(paragraphs(reader)).toHaveText(['The lamp turns. Nobody sees it.'], { ignoreCase: true })
  await page.getByRole('link', { name: 'Night Ferry' }).first().click()
  await expect(paragraphs(page)).toHaveText(['The lamp turns. Nobody sees it.'], { ignoreCase: true })
})

import { hostname } from 'node:os'
import { expect, test } from '@playwright/test'
import { findHeadlessBrowser } from '../../scripts/browser.mjs'
import { newScript, paragraphs, settled, signUp } from '../people'

const executablePath = findHeadlessBrowser()
test.use({
  launchOptions: {
    ...(executablePath && { executablePath }),
    args: [`--host-resolver-rules=MAP ${hostname()} 127.0.0.1`],
  },
})

test('from another machine of the network, without https, one signs up, writes, copies a link and comes back', async ({
  browser,
  baseURL,
}) => {
  const address = baseURL!.replace('127.0.0.1', hostname())
  const page = await signUp(browser, address)
  expect(await page.evaluate(() => isSecureContext)).toBe(false)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('EXT. HARBOUR - NIGHT')
  await settled(page)
  await page.getByRole('button', { name: 'Manage collaborators...' }).click()
  await page.getByRole('button', { name: 'Create new link' }).click()
  await page.getByRole('button', { name: 'Create link' }).click()
  await page.getByRole('button', { name: 'Copy link' }).click()
  await expect(page.getByText('Copied to clipboard')).toBeVisible()
  await page.reload()
  await expect(paragraphs(page).first()).toHaveText('EXT. HARBOUR - NIGHT')
})

test('whoever comes by an address that the server does not go by is told the right one', async ({ page }) => {
  await page.route('**/client-config.edn', async (route) => {
    const response = await route.fetch()
    const body = (await response.text()).replace(/(https?|wss?):\/\/[\w.]+:\d+/g, '$1://velmora.example')
    await route.fulfill({ response, body })
  })
  await page.route('http://velmora.example/**', (route) => route.fulfill({ body: 'Velmora' }))
  await page.goto('/signup')
  await expect(page.getByText('It answers only at http://velmora.example.')).toBeVisible()
  await page.getByRole('button', { name: 'Go there' }).click()
  await page.waitForURL('http://velmora.example/**', { waitUntil: 'commit' })
})

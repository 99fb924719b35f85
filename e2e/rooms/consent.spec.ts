/*
 * Plays a second website that asks this server who its visitor is, and follows the answer back. A
 * small HTTP server stands for that website, and a server of the test's own is started with a file
 * that lists it. One reader with a confirmed address declines and allows; a stranger without one
 * can't allow at all.
 */
import { once } from 'node:events'
import { mkdtempSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { confirmAddress } from '#server/testing/mail'
import { OwnServer } from '../drafts/own-server'
import { signUp } from '../people'

/** The other website. */
const outside = createServer((_request, response) => response.end('The tide is out.'))
const file = join(mkdtempSync(join(tmpdir(), 'velmora-sites-')), 'sites.json')
/**
 * Gets just the path here; the file has to be written before the server starts.
 */
const server = new OwnServer({ VELMORA_SITES: file })
let home = ''

test.beforeAll(async () => {
  // Port 0 lets the system choose a free one, so the return address can be put together only after
  // listening has begun.
  await once(outside.listen(0, '127.0.0.1'), 'listening')
  home = `http://127.0.0.1:${(outside.address() as AddressInfo).port}/back`
  const site = { id: 'tides', name: 'Tide Tables', secret: 'sixteen letters or more', redirects: [home] }
  writeFileSync(file, JSON.stringify([site]))
  await server.start()
})
test.afterAll(async () => {
  // Connections that the browser keeps open would otherwise hold up the closing.
  outside.closeAllConnections()
  outside.close()
  await server.stop('SIGTERM')
})

test('another website asks who somebody is, and hears it only from those who allow it', async ({ browser }) => {
  // Confirms the address of this account only; the stranger below is signed up without it.
  const page = await signUp(browser, server.url, 'ida', (account) => confirmAddress(account, server.dataFolder))
  // The state has to come back unchanged with either answer, here as “&state=7”.
  const ask = (site: string, to = home) =>
    page.goto(`/oauth/authorize?client_id=${site}&redirect_uri=${encodeURIComponent(to)}&state=7`)
  const answered = (answer: RegExp) => page.waitForURL((url) => url.href.startsWith(home) && answer.test(url.search))

  await ask('tides')
  await expect(page.getByText('The website Tide Tables is requesting access')).toBeVisible()
  await page.getByRole('button', { name: 'Decline' }).click()
  await answered(/^\?error=access_denied&state=7$/)

  await ask('tides')
  await page.getByRole('button', { name: 'Allow' }).click()
  await answered(/^\?code=.+&state=7$/)

  await ask('tides', 'https://evil.example/')
  await page.getByRole('button', { name: 'Allow' }).click()
  // The return address is not among those listed for the site, so even after Allow no answer
  // leaves.
  await expect(page.getByText('nothing was sent')).toBeVisible()

  const stranger = await signUp(browser, server.url)
  await stranger.goto(`/oauth/authorize?client_id=tides`)
  await expect(stranger.getByText('has to be confirmed first')).toBeVisible()
  await expect(stranger.getByRole('button', { name: 'Allow' })).toBeHidden()

  // An id that the file doesn't list gets no question, only the notice.
  await ask('moons')
  await expect(page.getByText('This website is not known here')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Allow' })).toBeHidden()
})

import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { OwnServer } from '../drafts/own-server'
import { signUp } from '../people'

const home = 'https://tides.example/back'
const file = join(mkdtempSync(join(tmpdir(), 'velmora-sites-')), 'sites.json')
const server = new OwnServer({ VELMORA_SITES: file })

test.beforeAll(async () => {
  const site = { id: 'tides', name: 'Tide Tables', secret: 'sixteen letters or more', redirects: [home] }
  writeFileSync(file, JSON.stringify([site]))
  await server.start()
})
test.afterAll(() => server.stop('SIGTERM'))

test('another website asks who somebody is, and hears it only from those who allow it', async ({ browser }) => {
  const page = await signUp(browser, server.url)
  await page.route('https://tides.example/**', (route) => route.fulfill({ body: 'The tide is out.' }))
  const ask = (site: string, to = home) =>
    page.goto(`/oauth/authorize?client_id=${site}&redirect_uri=${encodeURIComponent(to)}&state=7`)

  await ask('tides')
  await expect(page.getByText('The website Tide Tables is requesting access')).toBeVisible()
  await page.getByRole('button', { name: 'Decline' }).click()
  await page.waitForURL(`${home}?error=access_denied&state=7`)

  await ask('tides')
  await page.getByRole('button', { name: 'Allow' }).click()
  await page.waitForURL(/^https:\/\/tides\.example\/back\?code=.+&state=7$/)

  await ask('tides', 'https://evil.example/')
  await page.getByRole('button', { name: 'Allow' }).click()
  await expect(page.getByText('nothing was sent')).toBeVisible()

  await ask('moons')
  await expect(page.getByText('This website is not known here')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Allow' })).toBeHidden()
})

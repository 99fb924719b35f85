/*
 * Runs a real server with two registered sites and plays both sides of a sign-in. The visitor
 * posts the approval form through approve, which hands back the page as text; the site then trades
 * the code in that page's link at the token address. The tests share one server and its data, so
 * each account needs an email of its own.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningServer, startServer } from '../main'
import { TestClient } from '../testing/client'

const home = 'https://tides.example/back'
const secret = 'a secret of sixteen letters'
/**
 * Both have the same secret, so a code that is refused to the other site is refused for whose it
 * is.
 */
const sites = ['tides', 'moons'].map((id) => ({ id, name: `The "${id}" <site>`, secret, redirects: [home] }))

let folder: string
let server: RunningServer
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-sites-'))
  server = await startServer({ dataFolder: folder, sites })
})
afterAll(async () => {
  await server.close()
  rmSync(folder, { recursive: true })
})

async function approve(mara: TestClient, query: string, token = mara.csrfToken): Promise<string> {
  const body = new URLSearchParams({ '__anti-forgery-token': token })
  return (await mara.fetch(`/oauth/approve?${query}`, { method: 'POST', body })).text()
}

test('a site learns who said yes: once, with its own secret', async () => {
  const mara = await new TestClient(server.url).signUp('mara@example.com')
  const page = await approve(mara, `client_id=tides&redirect_uri=${home}&state=x%22y`)
  // The link is read out of HTML, where & is written as &#38;. Left so, its # would begin the
  // fragment, and state would not be found.
  const address = new URL(/<a href="([^"]+)"/.exec(page)![1]!.replaceAll('&#38;', '&'))
  expect(address.href).toMatch(`${home}?code=`)
  expect(address.searchParams.get('state')).toBe('x"y')
  const code = address.searchParams.get('code')!

  const ask = (fields: object) => {
    const body = new URLSearchParams({ client_id: 'tides', client_secret: secret, code, ...fields })
    return fetch(`${server.url}/oauth/token`, { method: 'POST', body })
  }
  // The failed tries come first: the code has to outlive both and then work exactly once.
  expect((await ask({ client_secret: 'guessed' })).ok).toBe(false)
  expect((await ask({ client_id: 'moons' })).ok).toBe(false)
  expect(await (await ask({})).json()).toMatchObject({ account: { id: mara.accountId, email: 'mara@example.com' } })
  expect((await ask({})).ok).toBe(false)
})

test.each([
  ['an unknown site', 'client_id=nobody'],
  ['an address that the site never registered', 'client_id=tides&redirect_uri=https://evil.example/back'],
  ['an address that only begins like a registered one', `client_id=tides&redirect_uri=${home}.evil.example`],
])('%s gets nothing, whatever is answered', async (_what, query) => {
  // The queries are 16, 54 and 68 characters long, which gives each case its own account.
  const mara = await new TestClient(server.url).signUp(`mara.${query.length}@example.com`)
  expect(await approve(mara, query)).toContain('not known here')
  // Redirects aren't followed, so one would show here by its own status instead of 200.
  const refused = await fetch(`${server.url}/oauth/refuse?${query}`, { redirect: 'manual' })
  expect(refused.status).toBe(200)
})

test('a form that another site has made says nothing', async () => {
  const mara = await new TestClient(server.url).signUp('ida@example.com')
  expect(await approve(mara, 'client_id=tides', 'guessed')).not.toContain('code=')
})

/*
 * Runs the approval and token routes of a real server that all the tests here share, with its data
 * in a temporary folder. A test signs somebody up, posts the approval form with `approve`, takes
 * the way back to the site out of the answered page with `addressOn`, and trades the code in it at
 * `/oauth/token` with `redeem`. Because accounts outlive the test that made them, each sign-up
 * uses an email address of its own.
 */
import { createHash } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningServer, startServer } from '../main'
import { TestClient } from '../testing/client'
import { confirmAddress } from '../testing/mail'

const home = 'https://tides.example/back'
const secret = 'a secret of sixteen letters'
/**
 * Both sites have the same secret and the same address, so a code of one that is redeemed as the
 * other can fail only because it was made for a different site. The quotes and angle brackets in
 * the names have to be escaped on the pages that show them.
 */
const sites = ['tides', 'moons'].map((id) => ({ id, name: `The "${id}" <site>`, secret, redirects: [home] }))

let folder: string
let server: RunningServer
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-sites-'))
  server = await startServer({ dataFolder: folder, sites })
})
afterAll(async () => {
  // The server goes first, since its data folder must not vanish while it still runs.
  await server.close()
  rmSync(folder, { recursive: true })
})

/**
 * The query stays in the address while the token travels in the body, as the route reads them
 * separately. Passing another `token` plays a form that doesn't know the visitor's own.
 */
async function approve(mara: TestClient, query: string, token = mara.csrfToken): Promise<string> {
  const body = new URLSearchParams({ '__anti-forgery-token': token })
  return (await mara.fetch(`/oauth/approve?${query}`, { method: 'POST', body })).text()
}

/** Where an approval sends somebody. */
const addressOn = (page: string) => new URL(/<a href="([^"]+)"/.exec(page)![1]!.replaceAll('&#38;', '&'))

/**
 * `fields` comes last, so a test can replace the site or the secret and leave the rest right.
 */
const redeem = (fields: object) => {
  const body = new URLSearchParams({ client_id: 'tides', client_secret: secret, ...fields })
  return fetch(`${server.url}/oauth/token`, { method: 'POST', body })
}

/**
 * A code is given only to an account whose address is confirmed; a plain `signUp` ends at the page
 * that asks for that.
 */
async function signUpConfirmed(name: string): Promise<TestClient> {
  const client = await new TestClient(server.url).signUp(`${name}@example.com`)
  await confirmAddress(client, folder)
  return client
}

test('a site learns who said yes: once, with its own secret', async () => {
  const mara = await signUpConfirmed('mara')
  const address = addressOn(await approve(mara, `client_id=tides&redirect_uri=${home}&state=x%22y`))
  // A string given to `toMatch` is looked for as it stands, so the question mark is no pattern
  // here.
  expect(address.href).toMatch(`${home}?code=`)
  // The quote has come through the query, the new address and the escaped link, and `addressOn`
  // has turned `&#38;` back into the `&` in front of `state`.
  expect(address.searchParams.get('state')).toBe('x"y')
  const code = address.searchParams.get('code')!

  const ask = (fields: object) => redeem({ code, ...fields })
  // The order matters: the two wrong attempts must leave the code usable, the right one spends it,
  // and the same request fails afterwards.
  expect((await ask({ client_secret: 'guessed' })).ok).toBe(false)
  expect((await ask({ client_id: 'moons' })).ok).toBe(false)
  expect(await (await ask({})).json()).toMatchObject({ account: { id: mara.accountId, email: 'mara@example.com' } })
  expect((await ask({})).ok).toBe(false)
})

test('a code belongs to the visit in which a site asked for it', async () => {
  const mara = await signUpConfirmed('lena')
  const verifier = 'tides come and tides go'
  const challenge = createHash('sha256').update(verifier).digest('base64url')
  const redeemed = async (query: string, fields: object) => {
    const code = addressOn(await approve(mara, `client_id=tides&${query}`)).searchParams.get('code')!
    return (await redeem({ code, ...fields })).ok
  }
  // Challenge and verifier have to match even in their absence. A code with a challenge fails
  // without a verifier, and one without a challenge fails when a verifier comes along, because its
  // hash is compared with `undefined`.
  expect(await redeemed(`code_challenge=${challenge}`, { code_verifier: verifier })).toBe(true)
  expect(await redeemed(`code_challenge=${challenge}`, {})).toBe(false)
  expect(await redeemed('', { code_verifier: verifier })).toBe(false)
})

test('nobody is vouched for with an address that they only typed', async () => {
  const mallory = await new TestClient(server.url).signUp('victim@example.com')
  const page = await approve(mallory, 'client_id=tides')
  expect(page).toContain('confirm your email address first')
  expect(page).not.toContain('code=')
})

test('made-up codes shut no site out, and a secret is tried ten times on one person', async () => {
  const [ada, noor] = [await signUpConfirmed('ada'), await signUpConfirmed('noor')]
  const codeOf = async (client: TestClient) =>
    addressOn(await approve(client, 'client_id=tides')).searchParams.get('code')!
  const codes = [await codeOf(ada), await codeOf(noor)]
  // A made-up code is refused before anything is counted, as it belongs to nobody. A wrong secret
  // with Noor's real code counts against her account alone.
  for (let tries = 0; tries < 12; tries++) {
    await redeem({ code: `made-up-${tries}` })
    await redeem({ code: codes[1], client_secret: `guessed ${tries}` })
  }
  // Ada's first real attempt still works after twelve made-up codes and Noor's twelve failures.
  expect((await redeem({ code: codes[0] })).ok).toBe(true)
  // This secret is right and wrong ones don't spend a code, so what refuses it is the count of
  // failures.
  expect((await redeem({ code: codes[1] })).ok).toBe(false)
})

test.each([
  ['an unknown site', 'client_id=nobody'],
  ['an address that the site never registered', 'client_id=tides&redirect_uri=https://evil.example/back'],
  ['an address that only begins like a registered one', `client_id=tides&redirect_uri=${home}.evil.example`],
])('%s gets nothing, whatever is answered', async (_what, query) => {
  // The lengths of the three queries, 16, 54 and 68, keep the addresses apart. Nobody has to
  // confirm theirs, since the site is checked before the person.
  const mara = await new TestClient(server.url).signUp(`mara.${query.length}@example.com`)
  expect(await approve(mara, query)).toContain('not known here')
  // With `manual`, a redirection would show up as its own status instead of being followed; 200
  // means that the visitor stays on a page of this server.
  const refused = await fetch(`${server.url}/oauth/refuse?${query}`, { redirect: 'manual' })
  expect(refused.status).toBe(200)
})

test('a form that another site has made says nothing', async () => {
  const mara = await new TestClient(server.url).signUp('ida@example.com')
  expect(await approve(mara, 'client_id=tides', 'guessed')).not.toContain('code=')
})

/*
 * Runs the real server against a small provider on the same machine and walks through sign-ins as
 * a browser would, redirect by redirect. Each test gets a data folder, a provider and a server of
 * its own, so accounts and attempts don't carry over. The tests bend what the provider says or
 * signs and then look at what the visitor may do here: sign in, join a team, connect a provider or
 * prove again who they are.
 */
import { createHash, generateKeyPairSync } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Account, Administration, DeskData } from '#protocol'
import { showLogFrom } from '../log'
import { type RunningServer, startServer } from '../main'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { organizationOf } from '../testing/organizations'
import { unlock } from '../testing/people'
import { refusal } from '../testing/server'
import { timeCode } from '../two-factor/time-codes'
import { TestProvider } from './test-provider'

/**
 * A fixed secret lets the last test work out time codes itself. The mock reads it only when
 * `newSecret` is called, as `vi.mock` is moved above this line.
 */
const secret = Buffer.from('12345678901234567890')
vi.mock(import('../two-factor/time-codes'), async (original) => ({ ...(await original()), newSecret: () => secret }))

// Half of them lead to tokens that the log warns of.
showLogFrom('error')

/**
 * Set anew before each test; the helpers below read them when they are called.
 */
let folder: string
let server: RunningServer
let provider: TestProvider

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-providers-'))
  // The provider comes first: its address has a port that is known only once it listens, and the
  // server takes that address in its settings.
  provider = await new TestProvider().start()
  server = await startServer({ dataFolder: folder, providers: { google: provider.client } })
})
afterEach(async () => {
  provider.close()
  // The server has to be closed before its data folder is removed from under it.
  await server.close()
  rmSync(folder, { recursive: true })
})

const visitor = async () => {
  const client = new TestClient(server.url)
  await client.greet()
  return client
}

/** Goes to the provider and comes back as far as the provider sends; answers the address there. */
async function wayBack(client: TestClient, path = '/auth/google-signin'): Promise<string> {
  // Redirects are not followed, so that each address on the way can be read. What is left at the
  // end is a path on this server, with the code and the state in its query.
  const leaving = await client.fetch(path, { redirect: 'manual' })
  const agreed = await fetch(leaving.headers.get('location')!, { redirect: 'manual' })
  return agreed.headers.get('location')!.slice(server.url.length)
}

/** The whole way; answers where it ends and what stands there. */
async function throughProvider(client: TestClient, path?: string): Promise<{ to: string | null; page: string }> {
  const response = await client.fetch(await wayBack(client, path), { redirect: 'manual' })
  await client.greet()
  return { to: response.headers.get('location'), page: await response.text() }
}

test('whoever comes from a provider has an account, and the same one next time', async () => {
  const ida = await visitor()
  expect(await throughProvider(ida)).toMatchObject({ to: '/oauth/signed-in' })
  const account = await ida.query<Account>('current-account')
  expect(account).toMatchObject({
    email: 'ida@example.org',
    name: 'Ida Varga',
    complete: true,
    confirmed: true,
    hasPassword: false,
  })
  // The same `sub` with another address: the account is found by provider and subject, here
  // `google ida-1`, so a changed email leads to the same account.
  provider.person = { sub: 'ida-1', email: 'changed@example.org', email_verified: true }
  const elsewhere = await visitor()
  await throughProvider(elsewhere)
  expect(await elsewhere.query<Account>('current-account')).toMatchObject({ id: account.id })
})

test('whoever comes from a provider by a team’s invitation has an account of the team', async () => {
  const address = 'head@harbour.example'
  const head = await new TestClient(server.url).signUp(address)
  await confirmAddress(head, folder)
  const organizationId = await organizationOf(head, address, folder)
  await head.request('create-organization-team', { organizationId, name: 'Radio drama', group: false })
  const [team] = (await head.query<Administration>('account-teams')).teams
  await head.request('add-members', { teamId: team!.id, emails: ['ida@example.org'] })
  // The token is read from the mail to her, as the link is what an invited person has in hand.
  const [, token] = /^To: ida@example\.org[\s\S]*\/invites\/(\S+)/m.exec(mails(folder).join('\n'))!
  const ida = await visitor()
  await throughProvider(ida, `/auth/google-signin?invitation=${token}`)
  expect(await ida.query<Account>('current-account')).toMatchObject({
    name: 'Ida Varga',
    ownerTeam: { teamId: team!.id },
    teams: [{ name: 'Radio drama' }],
  })
})

// `signInWith` refuses with `email-taken` here, since the account has a way in already, and the
// visitor stays without an account.
test('an address that an account has here opens nothing by itself', async () => {
  await new TestClient(server.url).signUp('ida@example.org')
  const stranger = await visitor()
  expect((await throughProvider(stranger)).page).toContain('Sign in as you did before')
  await expect(stranger.query('current-account')).rejects.toMatchObject(refusal('account-needed'))
})

// The first four are stopped by the check of the claims; an `exp` of 1 lies in 1970, far beyond
// the minute of grace. The last passes that check, but its email is dropped, and without one no
// account can be made.
test.each([
  ['for another application', { aud: 'elsewhere' }],
  ['by another provider', { iss: 'https://elsewhere.example' }],
  ['for another sign-in', { nonce: 'old' }],
  ['that is over', { exp: 1 }],
  ['without a confirmed address', { email_verified: false }],
])('a token %s is none', async (_, lies) => {
  provider.lies = lies
  const client = await visitor()
  expect(await throughProvider(client)).toMatchObject({ to: null })
  await expect(client.query('current-account')).rejects.toMatchObject(refusal('account-needed'))
})

test('a token that somebody else signed is none', async () => {
  // The provider goes on publishing its first key under the same `kid`. So the key is found, and
  // it is the signature that fails.
  provider.signingKey = generateKeyPairSync('rsa', { modulusLength: 2048 }).privateKey
  expect(await throughProvider(await visitor())).toMatchObject({ to: null })
})

test('only the browser that left may come back, and once', async () => {
  const ida = await visitor()
  const path = await wayBack(ida)
  const victim = await visitor()
  // The attempt is removed before it is checked, so the wrong browser uses it up. That is why the
  // right one is turned away after it, with the same words.
  expect(await (await victim.fetch(path)).text()).toContain('another browser')
  expect(await (await ida.fetch(path)).text()).toContain('another browser')
})

test('a provider is connected from the settings, and vouches for its owner in another window', async () => {
  // Her address here differs from the one at the provider: connecting goes by the subject, not by
  // the email.
  const ida = await new TestClient(server.url).signUp('ida.varga@example.org')
  await confirmAddress(ida, folder)
  await unlock(ida)
  const { url } = await ida.request('connect-provider', { provider: 'google' })
  expect(await throughProvider(ida, url.slice(server.url.length))).toMatchObject({
    to: '/desk?settings=account%2Fsecurity',
  })
  expect((await ida.query<DeskData>('desk')).signIn).toMatchObject({ google: true, methods: ['password', 'google'] })

  // The request is named by the hash of a text that only the asking window holds. The token on the
  // page is worth something only together with that text.
  const verifier = 'only this window knows'
  const requestId = createHash('sha256').update(verifier).digest('base64url')
  const { page } = await throughProvider(
    ida,
    `/auth/reauthenticate/google?account=${ida.accountId}&request=${requestId}`,
  )
  const token = /"token":"(\w+)"/.exec(page)![1]!
  const prove = (known: string) =>
    ida.request('reauthenticate', { accountId: ida.accountId, token, verifier: known, unlock: true })
  // Proving who she is brings a new CSRF token, which the requests after it use. The second try
  // with the same token and verifier is refused, as a token serves once.
  ida.csrfToken = (await prove(verifier)).csrfToken
  await ida.request('update-profile', { name: 'Ida' })
  await expect(prove(verifier)).rejects.toMatchObject(refusal('wrong-credentials'))

  await ida.request('disconnect-provider', { provider: 'google' })
  expect((await ida.query<DeskData>('desk')).signIn).toMatchObject({ google: false })
})

// The address is left unconfirmed on purpose; unlocking alone is not enough to connect.
test('nobody connects a provider to an account whose address may be somebody else’s', async () => {
  const mallory = await new TestClient(server.url).signUp('mara@example.com')
  await unlock(mallory)
  await expect(mallory.request('connect-provider', { provider: 'google' })).rejects.toMatchObject(refusal('forbidden'))
})

test('a provider that vouches for somebody stands for the password, not for the code', async () => {
  const ida = await new TestClient(server.url).signUp('ida.varga@example.org')
  await confirmAddress(ida, folder)
  await unlock(ida)
  const { url } = await ida.request('connect-provider', { provider: 'google' })
  await throughProvider(ida, url.slice(server.url.length))
  const { resetCode } = await ida.request('start-two-factor', {})
  // Time codes count steps of 30 seconds: at 90,000 milliseconds the step is 3. The secret is the
  // fixed one from above.
  await ida.request('confirm-two-factor', { resetCode, code: timeCode(secret, Math.floor(Date.now() / 30_000)) })
  const asked = `/auth/reauthenticate/google?account=${ida.accountId}&request=my-window`
  const { page } = await throughProvider(ida, asked)
  // With a second factor set up, the page that follows the provider asks for a code and holds no
  // token yet.
  expect(page).not.toContain('"token"')
  const [step = ''] = /\/auth\/code\/\w+/.exec(page) ?? []
  const answer = async (code: string) =>
    (await ida.fetch(step, { method: 'POST', body: new URLSearchParams({ code }) })).text()
  // A wrong code doesn't end the step: the same address then takes the reset code in place of a
  // time code, and the page names the window's request.
  expect(await answer('000000')).toContain('This code is wrong')
  expect(await answer(resetCode)).toContain('reauthenticate-my-window')
})

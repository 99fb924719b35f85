/*
 * Plays browsers against a running server to check how sessions begin, last and end: sign-up,
 * sign-in, confirmation by mail, login tokens, limits on tries, and cookies. Each `TestClient`
 * stands for a browser of its own, so two clients of one person are two sessions. The server runs
 * in this process, which lets the tests move its clock, read its mails and look into its data
 * folder. Where a test signs up by a bare `post`, it takes over the new CSRF token by hand before
 * it goes on.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { type Account, decode, sessionCookie, type VisitorAnswer } from '#protocol'
import { startServer } from '../main'
import { type Refused, TestClient } from '../testing/client'
import { confirmationWords, mails } from '../testing/mail'
import { unlock } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()
const client = () => new TestClient(server.running.url)

test('a writer signs up, is known on the next visit, and signs out everywhere at once', async () => {
  const mara = await server.signUp('Mara.Lind@example.com')
  expect(await mara.query<Account>('current-account')).toMatchObject({ name: 'Mara Lind', hasPassword: true })
  expect(await mara.greet()).toMatchObject({ accountId: mara.accountId })
  const elsewhere = await client().logIn('mara.lind@EXAMPLE.com')
  expect(elsewhere.accountId).toBe(mara.accountId)

  await mara.connect()
  // Waited for from before the sign-out, so that the closing can't be missed.
  const closed = mara.closed()
  await mara.post('/logout')
  await closed
  // Fetches a new visitor token, so that the query below fails for want of an account and not for
  // want of a token.
  await mara.greet()
  await expect(mara.query('current-account')).rejects.toMatchObject(refusal('account-needed'))
  // Signing out ended one session only: the one that was opened elsewhere still answers.
  expect(await elsewhere.query<Account>('current-account')).toMatchObject({ id: mara.accountId })
})

// Each row holds a title, a path, what is sent, and the status and code of the refusal. The first
// two rows expect the same answer, so that signing in doesn't tell who has an account.
test.each([
  [
    'a wrong password',
    '/login',
    { email: 'mara@example.com', password: 'wrong', sessionDays: 0 },
    401,
    'wrong-credentials',
  ],
  [
    'an unknown address',
    '/login',
    { email: 'nobody@example.com', password: 'x', sessionDays: 0 },
    401,
    'wrong-credentials',
  ],
  ['an address with an account', '/signup', { email: 'MARA@example.com' }, 422, 'email-taken'],
  [
    'a made-up session length',
    '/login',
    { email: 'mara@example.com', password: 'x', sessionDays: 7 },
    400,
    'bad-request',
  ],
])('%s opens no session', async (_, path, params, status, code) => {
  await server.signUp('mara@example.com')
  const visitor = client()
  await expect(visitor.post(path, params)).rejects.toMatchObject({ status, ...refusal(code) })
  expect((await visitor.greet()).accountId).toBeUndefined()
})

test('an account without a password gets one, once, and whoever else had begun with it is out', async () => {
  const mara = client()
  mara.csrfToken = (await mara.post<{ csrfToken: string }>('/signup', { email: 'mara@example.com' })).csrfToken
  expect(await mara.query<Account>('current-account')).toMatchObject({ complete: false, hasPassword: false })
  // An account that has no password yet must not open with an empty one.
  await expect(client().logIn('mara@example.com', '')).rejects.toMatchObject({ status: 401 })
  const setUp = (password: string) => mara.request('set-up-account', { name: 'Mara', password })
  await expect(setUp('short')).rejects.toMatchObject(refusal('invalid'))
  await setUp('correct horse')
  expect(await mara.query<Account>('current-account')).toMatchObject({ complete: true, hasPassword: true })
  // A password that is set can't be replaced this way, not even from the session that chose it.
  await expect(setUp('another horse')).rejects.toMatchObject(refusal('invalid'))
  await client().logIn('mara@example.com')
})

const letters = () => mails(server.dataFolder).filter((mail) => mail.startsWith('To: mara@example.com\n'))

afterEach(() => void vi.useRealTimers())

/** The clock of the server, which lives in this process. */
function passTime(minutes: number) {
  // Only `Date` is replaced; real timers go on, so connections and polling still work.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(Date.now() + minutes * 60_000)
}

test('of many who sign up with one address the first one goes on; one email is enough for all of them', async () => {
  // Gives the browser when the sign-up succeeds and the message when it is refused, so that both
  // kinds can be collected side by side.
  const order = async (browser = client()) =>
    browser.post<{ csrfToken: string }>('/signup', { email: 'mara@example.com' }).then(
      () => browser,
      ({ body }: Refused) => body.message,
    )
  // Of eight at once, one gets an account and the other seven are told that somebody is at it.
  // Which one wins is left open.
  const answers = await Promise.all(Array.from({ length: 8 }, () => order()))
  const [first, ...others] = answers.filter((answer) => answer instanceof TestClient)
  expect([first, others]).toEqual([expect.any(TestClient), []])
  expect(answers).toContainEqual(expect.stringContaining('Somebody is signing up with this address'))
  // Whoever closed the page can begin anew, and whoever has it open goes on.
  passTime(3)
  // The unfinished account is three minutes old by now, which is no longer less than `namingTime`,
  // and nobody has a connection to it, so a new sign-up replaces it.
  const second = (await order()) as TestClient
  await second.greet()
  // The open connection is what keeps the account from being replaced below, although another
  // three minutes go by.
  await second.connect()
  passTime(3)
  expect(await order()).toContain('Somebody is signing up with this address')
  // Two sign-ups succeeded, but the first letter was carried over to the second account. Polled,
  // since the mail may be written after the answer.
  await expect.poll(letters).toHaveLength(1)
  expect(await second.request('confirm-email', { token: wordsOfMail() })).toMatchObject({
    account: { confirmed: true },
  })
  await second.disconnect()
})

test('who left before choosing a password signs up again', async () => {
  const early = client()
  await early.post('/signup', { email: 'mara@example.com' })
  await expect.poll(letters).toHaveLength(1)
  const token = wordsOfMail()
  // Ten minutes are enough for a second letter to be sent, unlike the three in the test above.
  passTime(10)
  const mara = await server.signUp('mara@example.com')
  await expect.poll(letters).toHaveLength(2)
  expect(await early.greet()).not.toMatchObject({ accountId: mara.accountId })
  // The token comes from the first letter and has to confirm the account that was made by the
  // second sign-up.
  expect(await mara.request('confirm-email', { token })).toMatchObject({ account: { confirmed: true } })
  await expect(client().post('/signup', { email: 'mara@example.com' })).rejects.toMatchObject(refusal('email-taken'))
})

test('after ten wrong passwords even the right one has to wait, but not in a browser that was signed in before', async () => {
  const mara = await server.signUp('mara@example.com')
  await mara.post('/logout')
  // Keeps this browser, which was signed in before, for the last line of the test.
  await mara.greet()
  const guess = () => client().logIn('mara@example.com', 'wrong')
  // Each guess comes from a new client, so the tries are counted for the address and not for the
  // browser.
  for (let tries = 0; tries < 10; tries++) await expect(guess()).rejects.toMatchObject({ status: 401 })
  await expect(client().logIn('mara@example.com')).rejects.toMatchObject({ status: 429 })
  // Another address can still sign in, but having been signed in to that other account doesn't
  // help with Mara's.
  const jonas = await server.signUp('jonas@example.com')
  await expect(client().logIn('jonas@example.com')).resolves.toBeDefined()
  await expect(jonas.logIn('mara@example.com')).rejects.toMatchObject({ status: 429 })
  await expect(mara.logIn('mara@example.com')).resolves.toBeDefined()
})

test('letters to whoever is named in a sign-up end after a while, and none goes to somebody inside an address', async () => {
  const few = await startServer({ dataFolder: join(server.dataFolder, 'few'), signups: 2 })
  const signUp = (email: string) => new TestClient(few.url).signUp(email)
  // Refused for its form before anything is counted, so both of the two sign-ups are still there
  // for the next lines.
  await expect(signUp('x<victim@example.com')).rejects.toMatchObject(refusal('invalid'))
  await signUp('a@example.com')
  await signUp('b@example.com')
  await expect(signUp('c@example.com')).rejects.toMatchObject({ status: 429 })
  // Nobody learns any more who has an account.
  await expect(signUp('a@example.com')).rejects.toMatchObject({ status: 429 })
  await few.close()
})

test('a closed server says so, and lets in those whom its owner has named', async () => {
  const closed = await startServer({ dataFolder: join(server.dataFolder, 'closed'), signups: 0 })
  // Closes the server even when an expectation fails.
  onTestFinished(() => closed.close())
  const visitor = () => new TestClient(closed.url)
  expect(await visitor().greet()).toMatchObject({ invitedOnly: true })
  await expect(visitor().signUp('mara@example.com')).rejects.toThrow('Only people whom a team has invited')
  // Written straight into the database of the running server. The row has no `accountId`, which is
  // what `signUpAlone` looks for before it skips the count, so a limit of 0 doesn't stop this
  // address.
  const file = new Database(join(server.dataFolder, 'closed', 'velmora.sqlite'))
  file.exec(`INSERT INTO organizations (id, name, kind, createdAt) VALUES ('o', 'Harbour School', 'school', 0);
    INSERT INTO organizationAdmins (id, organizationId, email, createdAt) VALUES ('a', 'o', 'head@example.com', 0)`)
  file.close()
  await visitor().signUp('head@example.com')
})

test('nothing is posted without the page’s own token, or from another site', async () => {
  const mara = await server.signUp('mara@example.com')
  const body = '["^ "]'
  const headers = { 'content-type': 'application/transit+json' }
  const stale = await mara.fetch('/data', { method: 'POST', body, headers: { ...headers, 'x-csrf-token': 'old' } })
  expect(stale.status).toBe(403)
  // The session is a valid one here, and the foreign origin alone has to be enough for the
  // refusal.
  const foreign = await mara.fetch('/data', {
    method: 'POST',
    body,
    headers: { ...headers, origin: 'https://evil.example' },
  })
  expect(foreign.status).toBe(422)
  // Without this header a browser doesn't let the other site read the answer.
  expect(foreign.headers.get('access-control-allow-origin')).toBeNull()
})

test('the stored data holds no password and no token', async () => {
  const mara = await server.signUp('mara@example.com')
  const { loginToken } = await mara.request('create-login-token', {})
  // Recent writes may still be in the write-ahead log, so both files are read. Latin-1 turns each
  // byte into one character, which makes binary data searchable for plain text.
  const files = ['velmora.sqlite', 'velmora.sqlite-wal'].map((name) =>
    readFileSync(join(server.dataFolder, name), 'latin1'),
  )
  const stored = files.join('')
  // Proves that the search can find something at all; otherwise the absence of the secrets would
  // say nothing.
  expect(stored).toContain('mara@example.com')
  for (const secret of ['correct horse', loginToken, mara.sessionToken]) expect(stored).not.toContain(secret)
})

test('all windows hear that their account was deleted, also one that had no line then', async () => {
  const mara = await server.signUp('mara@example.com')
  const [open, asleep] = [mara.window(), mara.window()]
  await open.connect()
  // Deleting the account asks for a fresh proof of identity first.
  await unlock(mara)
  await mara.request('delete-own-account', {})
  await open.nextPush('account-deleted')
  // Connects only after the deletion, and has to be told all the same.
  await asleep.connect()
  await asleep.nextPush('account-deleted')
})

test('a login token opens one session, once', async () => {
  const mara = await server.signUp('mara@example.com')
  const { loginToken } = await mara.request('create-login-token', {})
  expect(await client().post('/login', { loginToken, sessionDays: 0 })).toMatchObject({
    account: { id: mara.accountId },
  })
  await expect(client().post('/login', { loginToken, sessionDays: 0 })).rejects.toMatchObject(refusal('expired'))
})

test('a new password needs a fresh proof of identity and ends the other sessions', async () => {
  const mara = await server.signUp('mara@example.com')
  const other = await client().logIn('mara@example.com')
  const change = () => mara.request('set-password', { password: 'battery staple' })
  await expect(change()).rejects.toMatchObject(refusal('locked'))
  const proof = { accountId: mara.accountId, password: 'correct horse', unlock: true }
  // The proof comes back with a new CSRF token, and the change below is sent with that one.
  mara.csrfToken = (await mara.request('reauthenticate', proof)).csrfToken
  await change()
  // The other session is told that it expired, which differs from never having been signed in.
  await expect(other.query('current-account')).rejects.toMatchObject({ status: 401, body: { sessionExpired: true } })
  await client().logIn('mara@example.com', 'battery staple')
})

/**
 * Used by tests further up as well, which works because their bodies run only after the whole
 * module has been loaded.
 */
const wordsOfMail = () => confirmationWords(server.dataFolder, 'mara@example.com')

test('who had begun with an address leaves no way back into the account of its owner', async () => {
  const mallory = client()
  mallory.csrfToken = (await mallory.post<{ csrfToken: string }>('/signup', { email: 'mara@example.com' })).csrfToken
  // Made while the account is still Mallory's, to check at the end that it opens nothing once Mara
  // has it.
  const { loginToken } = await mallory.request('create-login-token', {})
  const mara = client()
  const token = wordsOfMail()
  // A link that leads into somebody else's account says so before anything is written there.
  expect(await mara.request('confirm-email', { token })).toEqual({ address: 'mara@example.com' })
  expect(await mallory.query<Account>('current-account')).toMatchObject({ confirmed: false })
  // Only with `isMine` does the token confirm the address and sign this browser in; the call
  // before it merely named the address.
  mara.csrfToken = (await mara.request('confirm-email', { token, isMine: true })).csrfToken!
  // The one who only typed the address is out at once, so that they can't be quicker with a password.
  const theirs = { name: 'Mallory', password: 'correct horse' }
  await expect(mallory.request('set-up-account', theirs)).rejects.toMatchObject(refusal('session-expired'))
  await mara.request('set-up-account', { name: 'Mara', password: 'correct horse' })
  await expect(client().post('/login', { loginToken, sessionDays: 0 })).rejects.toMatchObject(refusal('expired'))
})

test('an email confirms an account with a password only for whoever is signed in to it', async () => {
  const mara = await server.signUp('mara@example.com')
  const jonas = await server.signUp('jonas@example.com')
  const token = wordsOfMail()
  // Once there is a password, holding the letter is not enough: neither a visitor nor somebody
  // signed in to another account can use it.
  for (const other of [client(), jonas])
    await expect(other.request('confirm-email', { token })).rejects.toMatchObject(refusal('forbidden'))
  expect(await mara.request('confirm-email', { token })).toMatchObject({ account: { confirmed: true } })
})

test('a login token ends with the sessions that may have made it', async () => {
  const mara = await server.signUp('mara@example.com')
  const other = await client().logIn('mara@example.com')
  const open = (loginToken: string) => client().post('/login', { loginToken, sessionDays: 0 })

  const { loginToken: ofOther } = await other.request('create-login-token', {})
  await unlock(mara)
  const { list } = await mara.query<{ list: { id: string }[] }>('sessions')
  // The first in the list has to be the other session, since Mara's own goes on working below.
  await mara.request('end-session', { sessionId: list[0]!.id })
  await expect(open(ofOther)).rejects.toMatchObject(refusal('expired'))

  const { loginToken: own } = await mara.request('create-login-token', {})
  // Signing out ends login tokens as well, here one that the same session had made.
  await mara.post('/logout')
  await expect(open(own)).rejects.toMatchObject(refusal('expired'))
})

test('two servers on one machine sign nobody out of each other, and whoever had a cookie for both stays', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-beside-'))
  const beside = await startServer({ dataFolder: folder })
  const [mara, ida] = [
    await server.signUp('mara@example.com'),
    await new TestClient(beside.url).signUp('ida@example.com'),
  ]
  const { url } = server.running
  // Cookies are shared between the ports of one host, so both servers get this whole jar. Each has
  // to pick its own by the name that `sessionCookie` makes from its address.
  const jar = `${sessionCookie(beside.url)}=${ida.sessionToken}; ${sessionCookie(url)}=${mara.sessionToken}`
  const greeted = async (address: string, cookie: string) =>
    (decode(await (await fetch(`${address}/hello`, { headers: { cookie } })).text()) as VisitorAnswer).accountId
  expect([await greeted(url, jar), await greeted(beside.url, jar)]).toEqual([mara.accountId, ida.accountId])
  // A cookie with the plain name counts too, but only where its session exists: the server beside
  // finds none and greets a visitor.
  const earlier = `auth-token=${mara.sessionToken}`
  expect([await greeted(url, earlier), await greeted(beside.url, earlier)]).toEqual([mara.accountId, undefined])
  await beside.close()
  rmSync(folder, { recursive: true })
})

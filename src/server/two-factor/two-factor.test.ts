/*
 * Checks the codes against known values, then goes through signing in with two factors on a test
 * server. A mock fixes the secret, so the tests can calculate what an app would show.
 * `withTwoFactor` uses up the code of `halfMinute`, which is why later sign-ins take
 * `codeOfApp(1)`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Account } from '#protocol'
import { TestClient } from '../testing/client'
import { confirmAddress } from '../testing/mail'
import { unlock } from '../testing/people'
import { refusal, testServer } from '../testing/server'
import { base32, stepOfCode, timeCode } from './time-codes'

const secret = Buffer.from('12345678901234567890')
// Vitest moves the mock above the imports; that works because `secret` is read only when
// `newSecret` is called.
vi.mock(import('./time-codes'), async (original) => ({ ...(await original()), newSecret: () => secret }))

// From the standard's own examples, cut to six digits.
test.each([
  [59, '287082'],
  [1_111_111_109, '081804'],
  [20_000_000_000, '353130'],
])('at second %i the code is %s', (second, code) => {
  expect(timeCode(secret, Math.floor(second / 30))).toBe(code)
  // The code of second 59 belongs to step 1. Half a minute later the clock is in step 2, which
  // still takes the step before.
  expect(stepOfCode(secret, code, 0, second * 1000 + 30_000)).toBe(Math.floor(second / 30))
  // After 90 seconds the clock is in step 4, which tries 4, 3 and 5, but not 1.
  expect(stepOfCode(secret, code, 0, second * 1000 + 90_000)).toBeUndefined()
  expect(base32(secret)).toBe('GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ')
})

const server = testServer()
let halfMinute: number
// Taken once per test, so that its codes stay the same while the clock runs on.
beforeEach(() => {
  halfMinute = Math.floor(Date.now() / 30_000)
})
/**
 * What the authenticator app showed when the test began, or half a minute later: each code counts once. The server
 * takes both for a minute, so it doesn't matter when a new half minute begins.
 */
const codeOfApp = (later = 0) => timeCode(secret, halfMinute + later)

async function withTwoFactor() {
  const mara = await server.signUp('mara@example.com')
  await unlock(mara)
  // Whoever signed up with somebody else's address could lock them out for good.
  await expect(mara.request('start-two-factor', {})).rejects.toMatchObject(refusal('forbidden'))
  await confirmAddress(mara, server.dataFolder)
  const { resetCode } = await mara.request('start-two-factor', {})
  const confirm = (code: string) => mara.request('confirm-two-factor', { code, resetCode })
  await expect(confirm('000000')).rejects.toMatchObject(refusal('wrong-otp'))
  await confirm(codeOfApp())
  return { mara, resetCode }
}

const signIn = (otp?: string, password = 'correct horse') =>
  new TestClient(server.running.url).post<{ account: Account }>('/login', {
    email: 'mara@example.com',
    password,
    otp,
    sessionDays: 0,
  })

test('signing in and opening the settings take a code, and each code counts once', async () => {
  const { mara } = await withTwoFactor()
  await expect(signIn()).rejects.toMatchObject(refusal('two-factor-needed'))
  await expect(signIn(codeOfApp())).rejects.toMatchObject(refusal('wrong-otp'))
  // A wrong password must not use up the code: the next sign-in succeeds with the same one.
  await expect(signIn(codeOfApp(1), 'wrong')).rejects.toMatchObject(refusal('wrong-credentials'))
  expect(await signIn(codeOfApp(1))).toMatchObject({ account: { twoFactor: true } })
  await expect(unlock(mara)).rejects.toMatchObject(refusal('two-factor-needed'))
})

test('the reset words let in whoever lost the app, and switch it off', async () => {
  const { mara, resetCode } = await withTwoFactor()
  await mara.connect()
  await expect(signIn('no such words')).rejects.toMatchObject(refusal('wrong-otp'))
  // `resetHashOf` lowers the letters and joins the words with hyphens again, so this spelling has
  // the same hash.
  expect(await signIn(resetCode.toUpperCase().replaceAll('-', ' '))).toMatchObject({ account: { twoFactor: false } })
  await signIn()
  // No other window asks for codes any more.
  const { queryResults } = await mara.nextPush('records-changed')
  expect(queryResults).toContainEqual([
    ['currentAccount'],
    expect.objectContaining({ twoFactor: false }),
    expect.anything(),
  ])
})

test('codes can’t be guessed by whoever knows the password', async () => {
  await withTwoFactor()
  for (let tries = 0; tries < 10; tries++) await expect(signIn('000000')).rejects.toMatchObject(refusal('wrong-otp'))
  // The code itself would be right, but wrong tries are counted per account, and `tries.ask` comes
  // before the comparison.
  await expect(signIn(codeOfApp(1))).rejects.toMatchObject(refusal('too-many-tries'))
})

/*
 * Tests the account feature by sending events to a page and reading its state and the effects it
 * asks for. No server answers, so a test sends the success or failure events itself. The later
 * events, which the feature loads by a separate import, are merged in beforehand. The tests go
 * from refused requests and the session check they share, through signing in, to signing out with
 * unsent work and the notice before a session ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AppDb, type Effects, event } from '#page/core'
import { type Part, testPage } from '#page/core/testing/page'
import type { Account } from '#protocol'
import { account } from '.'
import { events } from './later-events'

const ida = {
  id: 'ida',
  email: 'ida@example.org',
  complete: true,
  onboarded: true,
  features: new Set(),
  userSettings: { usedClients: new Set(['other', 'unknown', 'browser']) },
} as unknown as Account
/**
 * The answer to a successful sign-in. 'secret' is there to be searched for later: it must not turn
 * up in the state of the page.
 */
const signIn = { account: ida, token: 'secret', csrfToken: 'new' }

/**
 * The loader is taken out and its events are put in directly, so no event has to wait for an
 * import.
 */
const { laterEvents: _come, ...first } = account
const whole = { ...first, events: { ...account.events, ...events } }

/**
 * `state` is spread last, so a test can replace the topic too.
 */
const open = (state: Part<AppDb> = {}) => testPage(whole, { topic: ['login'], ...state })

// Who signs out looks again later whether all is saved.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout'] }))
afterEach(() => void vi.useRealTimers())

const paths = (requests: readonly (Effects['webRequest'] | undefined)[]) => requests.map((request) => request?.path)

test('requests refused for an old CSRF token wait for one new token and are sent again', () => {
  const page = open()
  const refused = ['/a', '/b', '/c'].map((path) => event('check-session', { request: { path } }))
  page.run(...refused)
  // The first refusal asks for '/hello' and the other two only join the wait: three refusals, one
  // check.
  expect(paths(page.effects('webRequest'))).toEqual(['/hello'])

  page.send('session-probe-succeeded', { response: { csrfToken: 'new' } })
  expect(page.db.csrfToken).toBe('new')
  // The effects of the whole test are listed, so '/hello' still stands first, and the waiting
  // requests follow in the order in which they were refused.
  expect(paths(page.effects('webRequest'))).toEqual(['/hello', '/a', '/b', '/c'])
})

test('a request refused again after that fails, one that comes late gets its second chance', () => {
  const page = open()
  const refused = (path: string) =>
    event('check-session', {
      request: { path },
      onFailure: event('set-ui-value', { key: 'loader-message', value: path }),
    })
  // First round: '/a' is refused, the new token comes and '/a' is sent again.
  page.run(refused('/a'), event('session-probe-succeeded', { response: { csrfToken: 'new' } }))
  // Refused a second time, '/a' gets no further try and its `onFailure` runs. '/late' is refused
  // for the first time and goes out again at once, without another '/hello'.
  page.run(refused('/a'), refused('/late'))
  expect(paths(page.effects('webRequest'))).toEqual(['/hello', '/a', '/late'])
  expect(page.read('ui-value', 'loader-message')).toBe('/a')
})

test('when the session can not be checked, every waiting request fails once', () => {
  const page = open()
  const refused = (path: string) =>
    event('check-session', { request: { path }, onFailure: event('toggle-ui-flag', { key: path }) })
  // Each failure toggles a flag, so failing twice would turn it back to false. The second
  // 'session-probe-failed' therefore shows that the first one emptied the queue.
  page.run(refused('/a'), refused('/b'), event('session-probe-failed', {}), event('session-probe-failed', {}))
  expect(page.db.ui.flags).toEqual({ '/a': true, '/b': true })
})

test('two quick submits sign in once, and a browser keeps no token', () => {
  const page = open()
  page.run(
    event('fill-form', { form: 'login', values: { email: 'ida@example.org', password: 'pw' } }),
    event('login'),
    event('login'),
  )
  // `toMatchObject` compares the length of arrays as well, so a second request from the second
  // submit would fail here.
  expect(page.effects('webRequest')).toMatchObject([{ path: '/login', params: { sessionDays: 3650 } }])

  page.send('login-succeeded', { response: signIn })
  expect(page.db).toMatchObject({ currentAccount: ida, csrfToken: 'new' })
  expect(page.effects('storage')[0]).toMatchObject({ current: { 'current-account': ida, 'auth-token': undefined } })
  // The password was typed into the form above and the token came with the answer; neither may
  // remain. With its quotes the pattern finds the password only as a complete string.
  expect(JSON.stringify(page.db)).not.toMatch(/secret|"pw"/)
})

test.each([
  [{ response: { status: 401 } }, { error: 'Wrong email or password.' }],
  [{ error: { code: 'two-factor-needed' } }, { otpRequired: true }],
  [{ error: { code: 'wrong-otp' } }, { error: 'Wrong one-time-password' }],
  [{ response: { status: 500 } }, { error: 'Something went wrong on our end, please try again later.' }],
] as const)('a refused sign-in says why: %o', (refusal, shown) => {
  const page = open()
  page.send('login-failed', refusal)
  expect(page.db.ui.forms?.['login']).toMatchObject({ submitting: false, ...shown })
})

test('after signing in one gets to the address that asked for it, unless it leads elsewhere', () => {
  const target = (path: string) => {
    // Effects pile up on a page, so each address gets a fresh one.
    const page = open()
    // The wanted address has to be noted first, because the sign-in is what makes use of it.
    page.run(event('continue-after-sign-in', { path }), event('login-succeeded', { response: signIn }))
    return page.effects('openWindow').map((opened) => opened?.url)
  }
  expect(target('/drafts/d')).toEqual(['/drafts/d'])
  // Browsers read a backslash here like a slash and drop a tab, so the last two lead to another
  // host as '//' does, although they seem to begin with a single slash.
  for (const path of [
    'https://elsewhere.example/x',
    '//elsewhere.example',
    'javascript:alert(1)',
    '/\\elsewhere.example',
    '/\t/elsewhere.example',
  ])
    expect(target(path), path).toEqual([])
})

test('whoever signs in where the page spoke another language gets it in their own', () => {
  const opened = (language: 'en' | 'fr') => {
    const page = open()
    page.send('login-succeeded', { response: { ...signIn, account: { ...ida, language } } })
    return page.effects('openWindow')
  }
  // Opening '/' in the same window loads the page anew in the language of the account. For 'en',
  // which the test page already speaks, nothing has to open.
  expect(opened('fr')).toEqual([{ url: '/', target: '_self' }])
  expect(opened('en')).toEqual([])
})

/**
 * Carries no `accountId` and so counts as work of whoever is signed in; a later test adds one to
 * make it somebody else's.
 */
const work = [{ topic: ['drafts', 'd'] as const, syncSession: { pending: [[]] } }]
const online = { currentAccount: ida, env: { connected: true } } as const

test('signing out opens drafts with unsent work, so that they send it', () => {
  const page = open(online)
  page.send('unsent-work-found', { value: work, ask: true })
  expect(page.db.topic).toEqual(['drafts', 'd'])
})

// The first case has no connection. In the second, `until: 1` is a moment long past, so the time
// for syncing is already over.
test.each([
  ['offline', { currentAccount: ida }, {}],
  ['when syncing takes too long', online, { until: 1 }],
])('%s it asks before work could be lost', (_, db, params) => {
  const page = open(db)
  page.send('unsent-work-found', { value: work, ...params })
  // Only agreeing to the prompt brings `discard`. Until then no request goes out, not even the one
  // that signs out.
  expect(page.read('open-prompt-spec')?.okEvent).toEqual(['logout', { force: true, discard: true }])
  expect(page.effects('webRequest')).toEqual([])
})

test('a sign-out that nobody agreed to leaves work that could not be saved where it is', () => {
  const page = open(online)
  // `force` without `discard` means that nobody agreed to lose the work. It is sent to '/wips'
  // first, and if that fails the sign-out goes on with `keepWork`.
  page.send('unsent-work-found', { value: work, force: true })
  const [request] = page.effects('webRequest')
  expect(request).toMatchObject({ path: '/wips', params: { accountId: 'ida', wips: [{ topic: ['drafts', 'd'] }] } })
  expect(request?.onFailure).toEqual(['sign-out', { keepWork: true }])
  page.send('signed-out', { keepWork: true })
  // `keepWork` reaches the local database as `keepWip`, so that clearing spares the unsent drafts.
  expect(page.effects('localDb').flat()).toMatchObject([{ query: ['db/clear', { keepWip: true }] }])
})

test('signing out leaves the work of another account where it is', () => {
  const page = open(online)
  page.send('unsent-work-found', { value: [{ ...work[0]!, accountId: 'ben' }] })
  // Work of 'ben' does not hold up ida: the request to '/logout' goes out at once, and `keepWork`
  // makes the clearing that follows spare it.
  expect(page.effects('webRequest')).toMatchObject([{ path: '/logout', onSuccess: ['signed-out', { keepWork: true }] }])
})

test('signing out leaves the names that another account has yet to save', () => {
  const kept = (id: string, accountId: string) => ({
    id,
    accountId,
    time: 1,
    asked: { request: ['rename-project', { projectId: 'p', name: accountId }], keptId: id },
  })
  const page = open({
    ...online,
    env: { connected: true, keptChanges: [kept('1', 'ida'), kept('2', 'ben')] },
  } as object)
  page.send('signed-out', {})
  expect(page.effects('clientStorage')).toEqual(['clear'])
  // Of the two kept changes only number 2, that of 'ben', is written to storage beside the
  // clearing; ida's own goes with the session.
  expect(page.effects('storage').map(({ current = {} }) => Object.keys(current))).toEqual([['kept-change 2']])
})

test('nothing is done in the name of somebody who signed in in another window', () => {
  const page = open({ currentAccount: ida, topic: ['desk'] })
  const onFailure = event('set-ui-value', { key: 'loader-message', value: 'refused' })
  page.send('check-session', { request: { path: '/a' }, onFailure })
  // The new token belongs to 'ben' while the page still shows ida. Sending '/a' again would do it
  // in the name of ben, so it fails instead and the page disconnects.
  page.send('session-probe-succeeded', { response: { csrfToken: 'new', accountId: 'ben' } })
  expect(paths(page.effects('webRequest'))).toEqual(['/hello'])
  expect(page.effects('channel')).toEqual(['disconnect'])
  expect(page.read('ui-value', 'loader-message')).toBe('refused')
  expect(page.read('open-prompt-spec')?.message).toMatch(/^Another account/)
})

test('offline one stays signed in and is told so', () => {
  const page = open({ currentAccount: ida })
  page.send('sign-out-failed', { error: { code: 'offline' } })
  // Nothing is cleared, since the session goes on until the server has heard of the sign-out.
  expect(page.effects('clientStorage')).toEqual([])
  expect(Object.values(page.read('toasts') ?? {})[0]?.text).toMatch(/still signed in/)
})

test('who will be signed out is told three days before, and once more in the last hour', async () => {
  const hour = 3_600_000
  // Fifty hours lie within the three days, or 72 hours, of the first notice, and are told as '2
  // days'. Only `setTimeout` is faked, so `Date.now()` gives the real time.
  const page = open({ currentAccount: { id: 'ida' }, deskData: { signIn: { expiresAt: Date.now() + 50 * hour } } })
  await page.complete()
  const texts = () => Object.values(page.db.ui.toasts ?? {}).map(({ text }) => text)
  page.send('watch-session-end', {})
  expect(texts()).toEqual([expect.stringContaining('You will be logged out in 2 days.')])
  // `told` says that the notice for 72 hours was given. With 50 hours left the last hour has not
  // begun, so there is still one toast.
  page.send('watch-session-end', { told: 72 * hour })
  expect(texts()).toHaveLength(1)
})

import { expect, test, vi } from 'vitest'
import { type AppDb, core, type Effects, type EffectsMap, event, type Feature, System, uiState } from '#page/core'
import type { Account } from '#protocol'
import { account } from '.'

const ida = {
  id: 'ida',
  email: 'ida@example.org',
  complete: true,
  onboarded: true,
  features: new Set(),
  userSettings: { usedClients: new Set(['mac', 'unknown', 'browser']) },
} as unknown as Account
const signIn = { account: ida, token: 'secret', csrfToken: 'new' }

// A busy machine would cut a run of events in two.
vi.useFakeTimers({ toFake: ['performance'] })

/** A page that notes its effects down in place of performing them. */
function page(db: Partial<AppDb> = {}) {
  const done: EffectsMap[] = []
  const noted = [core.effects, account.effects, { webRequest: 1, backendRequests: 1, localDb: 1, channel: 1 }]
  const effects = Object.fromEntries(
    noted
      .flatMap((performers) => Object.keys(performers))
      .map((name) => [name, (_: System, value: unknown) => done.push({ [name]: value })]),
  )
  const features = [core, uiState, account].map((feature: Feature) => ({ ...feature, effects: undefined }))
  const outside: Feature = { name: 'outside', effects, enterTopic: { desk: () => ({}), drafts: () => ({}) } }
  const system = new System({
    features: [...features, outside],
    db: { topic: ['login'], appId: 'velmorapro', ui: {}, env: { platform: 'mac', appName: 'V', version: '1' }, ...db },
  })
  return {
    system,
    /** Every value of an effect so far. */
    did: <K extends keyof Effects>(name: K) => done.flatMap((effect) => (name in effect ? [effect[name]] : [])),
    dispatch: async (...events: Parameters<System['dispatch']>[0][]) => {
      events.forEach(system.dispatch)
      await new Promise((resolve) => setTimeout(resolve))
      system.flush() // a slow machine lets the page paint in between
    },
  }
}

const paths = (requests: readonly (Effects['webRequest'] | undefined)[]) => requests.map((request) => request?.path)

test('requests refused for an old CSRF token wait for one new token and are sent again', async () => {
  const { system, did, dispatch } = page()
  const refused = ['/a', '/b', '/c'].map((path) => event('check-session', { request: { path } }))
  await dispatch(...refused)
  expect(paths(did('webRequest'))).toEqual(['/hello'])

  await dispatch(event('session-probe-succeeded', { response: { csrfToken: 'new' } }))
  expect(system.db.csrfToken).toBe('new')
  expect(paths(did('webRequest'))).toEqual(['/hello', '/a', '/b', '/c'])
})

test('a request refused again after that fails, one that comes late gets its second chance', async () => {
  const { did, dispatch, system } = page()
  const refused = (path: string) =>
    event('check-session', {
      request: { path },
      onFailure: event('set-ui-value', { key: 'loader-message', value: path }),
    })
  await dispatch(refused('/a'), event('session-probe-succeeded', { response: { csrfToken: 'new' } }))
  await dispatch(refused('/a'), refused('/late'))
  expect(paths(did('webRequest'))).toEqual(['/hello', '/a', '/late'])
  expect(system.read('ui-value', 'loader-message')).toBe('/a')
})

test('when the session can not be checked, every waiting request fails once', async () => {
  const { dispatch, system } = page()
  const refused = (path: string) =>
    event('check-session', { request: { path }, onFailure: event('toggle-ui-flag', { key: path }) })
  await dispatch(refused('/a'), refused('/b'), event('session-probe-failed', {}), event('session-probe-failed', {}))
  expect(system.db.ui.flags).toEqual({ '/a': true, '/b': true })
})

test('two quick submits sign in once, and a browser keeps no token', async () => {
  const { dispatch, did, system } = page()
  await dispatch(
    event('fill-form', { form: 'login', values: { email: 'ida@example.org', password: 'pw' } }),
    event('login'),
    event('login'),
  )
  expect(did('webRequest')).toMatchObject([{ path: '/login', params: { sessionDays: 3650 } }])

  await dispatch(event('login-succeeded', { response: signIn }))
  expect(system.db).toMatchObject({ currentAccount: ida, csrfToken: 'new' })
  expect(did('storage')[0]).toMatchObject({ current: { 'current-account': ida, 'auth-token': undefined } })
  expect(JSON.stringify(system.db)).not.toMatch(/secret|"pw"/)
})

test.each([
  [{ response: { status: 401 } }, { error: 'Wrong email or password.' }],
  [{ error: { code: 'two-factor-needed' } }, { otpRequired: true }],
  [{ error: { code: 'wrong-otp' } }, { error: 'Wrong one-time-password' }],
  [{ response: { status: 500 } }, { error: 'Something went wrong on our end, please try again later.' }],
] as const)('a refused sign-in says why: %o', async (refusal, shown) => {
  const { dispatch, system } = page()
  await dispatch(event('login-failed', refusal))
  expect(system.db.ui.forms?.['login']).toMatchObject({ submitting: false, ...shown })
})

test('after signing in one gets to the address that asked for it, unless it leads elsewhere', async () => {
  const target = async (path: string) => {
    const { dispatch, did } = page()
    await dispatch(event('continue-after-sign-in', { path }), event('login-succeeded', { response: signIn }))
    return did('openWindow').map((opened) => opened?.url)
  }
  expect(await target('/drafts/d')).toEqual(['/drafts/d'])
  for (const path of [
    'https://elsewhere.example/x',
    '//elsewhere.example',
    'javascript:alert(1)',
    '/\\elsewhere.example',
    '/\t/elsewhere.example',
  ])
    expect(await target(path), path).toEqual([])
})

test('whoever signs in where the page spoke another language gets it in their own', async () => {
  const opened = async (language: 'en' | 'fr') => {
    const { dispatch, did } = page()
    await dispatch(event('login-succeeded', { response: { ...signIn, account: { ...ida, language } } }))
    return did('openWindow')
  }
  expect(await opened('fr')).toEqual([{ url: '/', target: '_self' }])
  expect(await opened('en')).toEqual([])
})

const work = [{ topic: ['drafts', 'd'] as const, syncSession: { pending: [[]] } }]
const online = { currentAccount: ida, env: { platform: 'mac', appName: 'V', version: '1', connected: true } } as const

test('signing out opens drafts with unsent work, so that they send it', async () => {
  const { dispatch, system } = page(online)
  await dispatch(event('unsent-work-found', { value: work, ask: true }))
  expect(system.db.topic).toEqual(['drafts', 'd'])
})

test.each([
  ['offline', { currentAccount: ida }, {}],
  ['when syncing takes too long', online, { until: 1 }],
])('%s it asks before work could be lost', async (_, db, params) => {
  const { dispatch, did, system } = page(db)
  await dispatch(event('unsent-work-found', { value: work, ...params }))
  expect(system.read('open-prompt-spec')?.okEvent).toEqual(['logout', { force: true, discard: true }])
  expect(did('webRequest')).toEqual([])
})

test('a sign-out that nobody agreed to leaves work that could not be saved where it is', async () => {
  const { dispatch, did } = page(online)
  await dispatch(event('unsent-work-found', { value: work, force: true }))
  const [request] = did('webRequest')
  expect(request).toMatchObject({ path: '/wips', params: { accountId: 'ida', wips: [{ topic: ['drafts', 'd'] }] } })
  expect(request?.onFailure).toEqual(['sign-out', { keepWork: true }])
  await dispatch(event('signed-out', { keepWork: true }))
  expect(did('localDb').flat()).toMatchObject([{ query: ['db/clear', { keepWip: true }] }])
})

test('signing out leaves the work of another account where it is', async () => {
  const { dispatch, did } = page(online)
  await dispatch(event('unsent-work-found', { value: [{ ...work[0]!, accountId: 'ben' }] }))
  expect(did('webRequest')).toMatchObject([{ path: '/logout', onSuccess: ['signed-out', { keepWork: true }] }])
})

test('nothing is done in the name of somebody who signed in in another window', async () => {
  const { dispatch, did, system } = page({ currentAccount: ida, topic: ['desk'] })
  const onFailure = event('set-ui-value', { key: 'loader-message', value: 'refused' })
  await dispatch(event('check-session', { request: { path: '/a' }, onFailure }))
  await dispatch(event('session-probe-succeeded', { response: { csrfToken: 'new', accountId: 'ben' } }))
  expect(paths(did('webRequest'))).toEqual(['/hello'])
  expect(did('channel')).toEqual(['disconnect'])
  expect(system.read('ui-value', 'loader-message')).toBe('refused')
  expect(system.read('open-prompt-spec')?.message).toMatch(/^Another account/)
})

test('offline one stays signed in and is told so', async () => {
  const { dispatch, did, system } = page({ currentAccount: ida })
  await dispatch(event('sign-out-failed', { error: { code: 'offline' } }))
  expect(did('clientStorage')).toEqual([])
  expect(Object.values(system.read('toasts') ?? {})[0]?.text).toMatch(/still signed in/)
})

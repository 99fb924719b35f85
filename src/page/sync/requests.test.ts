/*
 * Runs the sync feature inside a real `System`, with the network replaced by one mocked `fetch`
 * and IndexedDB by an in-memory one. A test opens a `page`, dispatches events to it and lets the
 * work that follows settle with `rest`. It then compares what the mock was sent, which events were
 * heard and what the page's db holds. The mock is shared by the tests and emptied after each one,
 * while the clock is faked and moves only when a test moves it. Order matters throughout: the mock
 * has to be told its answer before the event that causes the request.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { textTogether } from '#domain/operations'
import { type AppDb, type AppEvent, core, event, System, set, uiState } from '#page/core'
import type { ClientStorage } from '#page/core/storage'
import { type Part, testState } from '#page/core/testing/page'
import { type Account, type Changes, decode, encode, type StateValues } from '#protocol'
import { startSync, sync } from '.'
import { turn } from './testing/turn'
import type { DataRequest, Refused, WebRequest } from './types'

/**
 * The body goes through the protocol's `encode`, the counterpart of the `decode` with which the
 * tests read what was sent. Replies that stand for a proxy are built with `new Response` instead,
 * so that their body is not in the protocol's form.
 */
const answer = (status: number, body: object = {}) => new Response(encode(body), { status })
const fetched = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()

/**
 * Makes the test's own events known to the typed `event()` and to the handlers below. `own` stands
 * for what a caller puts into its event itself; the tests check that it is still there once the
 * outcome has been merged in.
 */
declare module '#page/core' {
  interface Events {
    'test-done': { own: number }
    'test-failed': { own: number } & Refused
    'test-rename': { title: string; read?: string }
    'test-name-refused': { before: string | undefined }
  }
}

beforeEach(() => {
  // Only these four are faked. Other ways of scheduling, such as `setImmediate`, stay real, so
  // work that depends on them goes on while the page's clock stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
  vi.stubGlobal('fetch', fetched)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  // A reset drops queued one-time answers as well as recorded calls, so an answer that one test
  // did not use up cannot reach the next.
  fetched.mockReset()
})

/** Everything happens that can happen without time. */
async function rest(): Promise<void> {
  // Twenty turns are a fixed allowance, not a check that nothing is left to do: a longer chain of
  // steps would be seen half done. Faked timers do not fire here, since the clock is not moved.
  for (let turns = 0; turns < 20; turns++) await turn()
}

/** The page's clock goes on in steps, and stands still until all that follows from each has happened. */
async function until(isSo: () => boolean): Promise<void> {
  // At most 50 steps of 100 ms, which is five seconds of page time. Running out of them raises no
  // error, so the caller needs an expectation of its own afterwards. If the condition holds
  // already, the clock is not moved at all.
  for (let passed = 0; passed < 5_000 && !isSo(); passed += 100) {
    vi.advanceTimersByTime(100)
    await rest()
  }
}
/**
 * Part of each default database name, so that pages do not find each other's stored data. A test
 * that wants a second page to find what the first one left passes the same name twice.
 */
let pages = 0

/**
 * `state` is laid over the defaults at the top level only: a test that passes `env` replaces the
 * whole of it, `apiUrl` included.
 */
function page(state: Part<AppDb> = {}, databaseName = `requests-${++pages}`) {
  const events: AppEvent[] = []
  // Gives the parameters of the events with this name, in the order they arrived. Only events that
  // the `test` feature below handles with `hear` are recorded; for another name the list is empty
  // whatever happened.
  const heard = (name: string) => events.filter((event) => event[0] === name).map(([, params]) => params as object)
  const hear = (_context: { event: AppEvent }) => void events.push(_context.event)
  // The sync feature is used as it is except for `start`, which is wrapped to choose the database.
  // `test-rename` shows the new title at once and asks the server afterwards. Its failure event
  // carries the title as it was before the update, so a refusal can put it back: from 'Saved' to
  // 'Tides' and, if refused, to 'Saved' again.
  const system = new System({
    features: [
      core,
      uiState,
      { ...sync, start: (started) => startSync(started, { databaseName }) },
      {
        name: 'test',
        events: {
          'check-session': hear,
          'report-state-for-reauth': hear,
          'test-done': hear,
          'test-failed': hear,
          'test-rename': ({ db }, { title, read }) => ({
            dbUpdates: [set(['scripts', 's', 'title'], title)],
            backendRequests: [
              {
                request: [
                  'update-script',
                  { scriptId: 's', changes: [read === undefined ? [['title'], title] : [['title'], title, read]] },
                ],
                onFailure: event('test-name-refused', { before: db.scripts?.['s']?.title }),
              },
            ],
          }),
          'test-name-refused': (_context, { before }) => ({ dbUpdates: [set(['scripts', 's', 'title'], before)] }),
        },
        enterTopic: { desk: () => ({}) },
      },
    ],
    db: testState({
      topic: ['desk'],
      csrfToken: 'csrf',
      env: { clientConfig: { apiUrl: 'http://server' } },
      ...state,
    }),
  })
  system.start()
  return { system, heard }
}

const onSuccess: AppEvent = event('test-done', { own: 0 })
const onFailure: AppEvent = event('test-failed', { own: 0 })

/**
 * Calls the `webRequest` effect directly, without the handling that `data-request` adds. The
 * request is spread last, so handlers of its own would replace the two defaults. Each call opens a
 * new page; two calls within one test share nothing but the mock.
 */
async function ask(state: Part<AppDb>, request: WebRequest) {
  const opened = page(state)
  opened.system.registry('effects').webRequest!(opened.system, { onSuccess, onFailure, ...request })
  await rest()
  return opened
}

// The third column gives how often each event must be heard. A zero is a claim too: after a stale
// CSRF token the session is checked and the caller is not told of a failure. Events missing from a
// row are not checked.
test.each([
  [401, { code: 'session-expired', sessionExpired: true }, { 'report-state-for-reauth': 1, 'test-failed': 1 }],
  [403, { code: 'stale-csrf' }, { 'check-session': 1, 'test-failed': 0 }],
  [422, { code: 'forbidden' }, { 'check-session': 0, 'test-failed': 1 }],
  [500, { code: 'fault' }, { 'test-failed': 1 }],
] as const)('a request that is answered with %i %o ends as it should', async (status, body, expected) => {
  // An implementation, not one resolved value, makes a new `Response` for each call, because the
  // body of a `Response` can be read only once.
  fetched.mockImplementation(async () => answer(status, body))
  const { heard } = await ask({}, { path: '/data', method: 'POST', params: {} })
  for (const [name, count] of Object.entries(expected)) expect(heard(name), name).toHaveLength(count)
})

test.each([200, 502])('a page of some proxy with status %i is no answer', async (status) => {
  fetched.mockImplementation(async () => new Response('<html>', { status }))
  const { heard } = await ask({}, { path: '/data', method: 'POST', params: {} })
  // Status 200 alone does not make a success: a body that is not in the protocol's form counts as
  // no connection. Matching against an array with one element also demands that exactly one
  // failure was heard.
  expect(heard('test-failed')).toMatchObject([{ error: { code: 'offline' } }])
})

test('what a proxy refuses is said in its name: a file that is too large for it, and all that is written', async () => {
  const { system, heard } = page()
  fetched.mockResolvedValueOnce(new Response('<html>', { status: 413 }))
  system.dispatch(
    event('upload-to-script', { scriptId: 's', purpose: 'shot', file: new Blob(['x']), onSuccess, onFailure }),
  )
  await rest()
  expect(heard('test-failed')).toMatchObject([{ error: { message: expect.stringContaining('proxy') } }])
  // The same page goes on, so the single toast expected below also shows that the refused upload,
  // which had a failure handler, has left none on show.
  fetched.mockResolvedValueOnce(new Response('', { status: 426 }))
  system.dispatch(event('look-for-sockets'))
  await rest()
  expect(Object.values(system.db.ui.toasts ?? {})).toMatchObject([{ kind: 'error', untilOnline: true }])
})

test('an answer can come as a file; an empty one is a failure', async () => {
  const request = { path: '/upload', method: 'POST', file: new Blob(['x']), responseType: 'file' } as const
  fetched.mockResolvedValueOnce(new Response('%PDF', { headers: { 'content-type': 'application/pdf' } }))
  const { heard } = await ask({}, request)
  const [{ response }] = heard('test-done') as [{ response: File }]
  // The type comes from the response's header. The answer gives no file name, and the file is then
  // called 'file'.
  expect([response.name, response.type, await response.text()]).toEqual(['file', 'application/pdf', '%PDF'])
  // The status is still 200 here; it is the lack of any content that makes this a failure.
  fetched.mockResolvedValueOnce(new Response(''))
  expect((await ask({}, request)).heard('test-failed')).toHaveLength(1)
})

test('while a session is renewed only what renews it goes out', async () => {
  fetched.mockImplementation(async () => answer(200))
  const db = { sessionState: { reauthPending: true } }
  // Both operations go to the same path, so the path cannot tell them apart: what decides is the
  // operation's name, the first element of `request`.
  const data = (operation: string) => ({ path: '/data', method: 'POST', params: { request: [operation, {}] } }) as const
  expect((await ask(db, data('update-profile'))).heard('test-failed')).toMatchObject([
    { error: { code: 'reauth-pending' } },
  ])
  expect((await ask(db, data('reauthenticate'))).heard('test-done')).toHaveLength(1)
  expect((await ask(db, { path: '/hello' })).heard('test-done')).toHaveLength(1)
  // Three requests were asked for and two went out. `update-profile` was refused on the page
  // itself, before `fetch` was called.
  expect(fetched).toHaveBeenCalledTimes(2)
})

test('an operation shows its state and stores what it changed before its caller goes on', async () => {
  const script = { id: 's', title: 'New' }
  fetched.mockImplementation(async () =>
    answer(200, { queryResults: [[['scripts', 's'], script]], extraParams: { given: 7 }, more: 1 }),
  )
  const { system, heard } = page()
  system.dispatch(
    event('data-request', { request: ['delete-script', { scriptId: 's' }], onSuccess, workingNotice: true }),
  )
  // Two microtasks are enough for the request to be marked as loading and too few for its answer
  // to be taken in. A `rest()` here would go past the state that is checked next.
  await Promise.resolve()
  await Promise.resolve()
  expect(system.read('request-state', 'delete-script')).toEqual({ loading: true })
  expect(Object.keys(system.db.ui.toasts ?? {})).toHaveLength(1)
  await rest()
  // The answer's parts go different ways: `queryResults` into the db, `extraParams` into the
  // parameters of the success event beside its `own`, and the remaining field `more` into the
  // request's state. The working notice goes away with the answer.
  expect(system.read('request-state', 'delete-script')).toEqual({ done: true, more: 1 })
  expect(system.db.scripts?.['s']).toMatchObject(script)
  expect(heard('test-done')).toMatchObject([{ own: 0, given: 7 }])
  expect(system.db.ui.toasts).toEqual({})
})

test('whoever asked for a notice of a failure gets it, also where something else follows from it', async () => {
  fetched.mockImplementation(async () => answer(500, { code: 'fault' }))
  const { system, heard } = page()
  const errorNotice = { text: 'Not invited' }
  system.dispatch(event('data-request', { request: ['delete-script', { scriptId: 's' }], onFailure, errorNotice }))
  await rest()
  expect(Object.values(system.db.ui.toasts ?? {})).toMatchObject([{ text: 'Not invited' }])
  // `told` lets the failure handler know that the user has been shown a notice already, so that it
  // need not show a second one.
  expect(heard('test-failed')).toMatchObject([{ own: 0, told: true }])
})

test('a name that was typed without a line, or as the page went, is saved with the next connection', async () => {
  const currentAccount = { id: 'ann', userSettings: {} }
  // Outlives both pages of this test, as the browser's storage would. The first page writes into
  // it and the second is given its contents as `storedValues`.
  const stored: Record<string, unknown> = {}
  const signedIn = (storedValues = {}) => {
    const opened = page({ currentAccount })
    const { system } = opened
    system.store.apply([set(['env', 'storedValues'], storedValues)])
    system.components.storage = { set: (values: object) => Object.assign(stored, values) } as unknown as ClientStorage
    return opened
  }
  const rename = (name: string): AppEvent =>
    event('data-request', { request: ['rename-project', { projectId: 'p', name }], onFailure })
  const sent = () => fetched.mock.calls.map(([, { body }]) => (decode(String(body)) as { request: object }).request)
  fetched.mockRejectedValue(new TypeError('no network'))
  const { system, heard } = signedIn()
  for (const name of ['Sea', 'Season', 'Season 2']) system.dispatch(rename(name))
  await rest()
  // A missing connection is not a refusal: the change is kept and `onFailure` is not called. Of
  // the three names only 'Sea' was tried; the other two did not cause requests of their own.
  expect(heard('test-failed')).toEqual([])
  expect(sent()).toEqual([['rename-project', { projectId: 'p', name: 'Sea' }]])

  fetched.mockReset()
  fetched.mockImplementation(async () => answer(200))
  // Keys whose value is `undefined` count as removed, so they are left out of what the next page
  // finds.
  const next = signedIn(Object.fromEntries(Object.entries(stored).filter(([, value]) => value !== undefined)))
  next.system.process(event('send-kept-changes'))
  await rest()
  // The last request has to carry the last name typed. Once it is accepted, both the stored copy
  // and the list in the db must be empty, or the next visit would send it again.
  expect(sent().at(-1)).toEqual(['rename-project', { projectId: 'p', name: 'Season 2' }])
  expect(Object.values(stored).filter((value) => value !== undefined)).toEqual([])
  expect(next.system.db.env.keptChanges).toEqual([])
})

test('a browser that is killed without a line has lost its storage, and no change', async () => {
  // The fixed name gives all pages of this test the same database. No `storedValues` are handed
  // over, so the database is the only place from which a later page can learn of the change.
  const signedIn = () => page({ currentAccount: { id: 'ann', userSettings: {} } }, 'killed')
  const request: DataRequest['request'] = ['rename-project', { projectId: 'p', name: 'Season 2' }]
  fetched.mockRejectedValue(new TypeError('no network'))
  const { system } = signedIn()
  await rest()
  system.dispatch(event('data-request', { request }))
  await rest()
  fetched.mockReset()
  fetched.mockImplementation(async () => answer(200))
  // The mock is not reset between the two starts, so their calls add up. The first must send the
  // change and also remove it from the database; otherwise the second would send it again and the
  // list below would hold two.
  for (const _start of ['sends it', 'knows that it was sent']) {
    signedIn()
    await rest()
  }
  const sent = fetched.mock.calls.map(([, { body }]) => decode(String(body)) as { request?: object })
  // Calls without a `request` are left out, since a page may have other things to ask the server
  // when it starts.
  expect(sent.filter((each) => each.request)).toEqual([{ request }])
})

test.each([
  ['was there before', 'Saved'],
  ['the server took meanwhile', 'Sea'],
])('two accounts of a machine name a script without a line: refused, it is called what %s', async (_what, saved) => {
  const signIn = (id: string) => system.store.apply([set(['currentAccount'], { id, userSettings: {} } as Account)])
  const { system } = page({ scripts: { s: { id: 's', title: 'Saved' } } })
  const title = () => system.db.scripts?.['s']?.title
  const rename = async (name: string) => {
    system.dispatch(event('test-rename', { title: name }))
    await rest()
  }
  let lineFails: (reason: Error) => void = () => undefined
  // Each request hangs until the test makes it fail. `lineFails` belongs to the latest request
  // only, so it has to be called before another one takes its place.
  fetched.mockImplementation(() => new Promise((_answered, failed) => void (lineFails = failed)))
  await rest()
  signIn('ann')
  for (const name of ['Sea', 'Season', 'Season 2']) await rename(name)
  lineFails(new TypeError('no network'))
  await rest()
  signIn('ben')
  // Both accounts use one page, whose db still shows Ann's unsaved 'Season 2'. Without this line
  // Ben's rename would remember that as the title to go back to.
  system.store.apply([set(['scripts', 's', 'title'], 'Saved')])
  await rename('Tides')
  lineFails(new TypeError('no network'))
  await rest()

  fetched.mockReset()
  const asked = () => (decode(String(fetched.mock.calls.at(-1)![1].body)) as { request: unknown }).request
  // Only a request holding exactly the quoted title is accepted. With `saved` as 'Sea', Ann's
  // first request, which was under way when the line broke, succeeds when it is repeated, and
  // "Season 2" is refused because the closing quote does not match. Her title then goes back to
  // 'Sea', not to 'Saved'. In the other row nothing matches, and all is refused.
  fetched.mockImplementation(async () =>
    JSON.stringify(asked()).includes(`"${saved}"`) ? answer(200) : answer(422, { code: 'forbidden' }),
  )
  for (const [account, typed, before] of [
    ['ben', 'Tides', 'Saved'],
    ['ann', 'Season 2', saved],
  ] as const) {
    signIn(account)
    // Shows the typed title again before the change is sent. Otherwise the title might already be
    // the expected one, and the check would pass without anything having been put back.
    system.store.apply([set(['scripts', 's', 'title'], typed)])
    system.process(event('send-kept-changes'))
    await rest()
    expect(title(), account).toBe(before)
    expect(asked()).toEqual(['update-script', { scriptId: 's', changes: [[['title'], typed]] }])
  }
  expect(system.db.env.keptChanges).toEqual([])
})

test('of what waits for the line, only another value of the same takes its place', async () => {
  fetched.mockRejectedValue(new TypeError('no network'))
  const { system } = page({ currentAccount: { id: 'ann', userSettings: {} } })
  await rest()
  const changes = [{ name: 'Law' }, { color: 'red' }, { name: 'Legal' }]
  for (const change of changes)
    system.dispatch(event('data-request', { request: ['rename-comment-tag', { tagId: 't', changes: change }] }))
  await rest()
  const waiting = system.db.env.keptChanges?.map(({ asked }) => (asked.request[1] as { changes: object }).changes)
  // 'Legal' does not replace 'Law': the change of colour lies between them, and all three are kept
  // in the order in which they were made.
  expect(waiting).toEqual([{ name: 'Law' }, { color: 'red' }, { name: 'Legal' }])

  for (const [title, read] of [
    ['Sea', ''],
    ['Sea R', 'Sea'],
    ['Sea Road', 'Sea R'],
  ])
    system.dispatch(
      event('data-request', { request: ['update-script', { scriptId: 's', changes: [[['title'], title, read]] }] }),
    )
  await rest()
  // Successive titles become one change with the newest value and the oldest `read`. From '' to
  // 'Sea', to 'Sea R', to 'Sea Road' leaves 'Sea Road' read against ''. That is the text the
  // server last had, so it can still merge the whole of the typing.
  expect(system.db.env.keptChanges?.at(-1)?.asked.request[1]).toMatchObject({ changes: [[['title'], 'Sea Road', '']] })
})

test.each([
  ['one person', ''],
  ['two people', 'high water at six'],
])('on a slow line, with answers late and out of order, each letter of %s is there once', async (_who, others) => {
  const own = 'one two three four five six seven eight'
  let title = '| end'
  let readAt = 0
  // A snapshot of the server's title. The number rises with each one taken, which lets the page
  // tell an older snapshot from a newer one whatever the order of arrival.
  const record = (): StateValues => [[['scripts', 's'], { id: 's', title }, ++readAt]]
  const onTheWay: (() => void)[] = []
  fetched.mockImplementation(async (_url, { body }) => {
    const { request } = decode(String(body)) as { request?: [string, { changes: Changes }] }
    if (!request) return answer(200)
    const [[, value, read]] = request[1].changes as [[string[], string, string]]
    // Plays the server: if nobody else has changed the title since it was read, the new value is
    // taken as it is; otherwise both changes are merged starting from `read`.
    title = title === read ? value : textTogether(read, title, value)
    // The answer is fixed now, when the request arrives, but handed over only when the test takes
    // it from `onTheWay`. By then its title may be several letters behind.
    const response = answer(200, { queryResults: record() })
    return new Promise((resolve) => onTheWay.push(() => resolve(response)))
  })
  const { system } = page({ currentAccount: { id: 'ann', userSettings: {} }, scripts: { s: { id: 's', title } } })
  await rest()
  const shown = () => system.db.scripts!['s']!.title
  const late: StateValues[] = []
  const hear = (queryResults: StateValues | undefined) =>
    queryResults && system.dispatch(event('records-changed', { queryResults }))
  for (const [index, letter] of [...own].entries()) {
    const read = shown()
    // Own letters go in before ' end' and those of others before '|', so the two never type in the
    // same place. The first turns '| end' into '|o end'.
    system.dispatch(event('test-rename', { title: read.replace(/ end$/, `${letter} end`), read }))
    // Three rhythms that do not keep step: the oldest waiting answer arrives at every third
    // letter, the newest snapshot at every fourth and the oldest at every fifth. The page thus
    // hears old and new in changing order while it still has changes under way.
    if (index % 3 === 0) onTheWay.shift()?.()
    if (others[index]) title = title.replace('|', `${others[index]}|`)
    late.push(record())
    if (index % 4 === 3) hear(late.pop())
    if (index % 5 === 4) hear(late.shift())
    await rest()
  }
  for (const news of late.reverse()) hear(news)
  // The list is looked at anew each time, because an answer that arrives can let the next waiting
  // change go out, which adds an entry.
  while (onTheWay.length > 0) {
    onTheWay.shift()!()
    await rest()
  }
  expect(title).toBe(`${others}|${own} end`)
  // Checking the server's title alone would not do: the page, too, must have ended there after all
  // the stale news.
  expect(shown()).toBe(title)
})

test('many who want the same record cause one question, and all are told', async () => {
  fetched.mockImplementation(async () => answer(200, { queryResults: [[['scripts', 's'], { id: 's' }]] }))
  const { system, heard } = page()
  await rest()
  const fetch = { query: ['scripts', 's'], cachePath: ['scripts', 's'], maxAge: 60_000, onSuccess, onFailure }
  for (let count = 0; count < 3; count++) system.dispatch(event('remote-query-fetch', fetch))
  await rest()
  expect(fetched).toHaveBeenCalledTimes(1)
  // An exact comparison: the body holds the query and the page's topic, while `cachePath`,
  // `maxAge` and the handlers stay on the page.
  expect(decode(String(fetched.mock.calls[0]![1].body))).toEqual({ query: ['scripts', 's'], topic: ['desk'] })
  expect(heard('test-done')).toHaveLength(3)
  // The clock has not moved since the answer, so the record is younger than the 60 seconds of
  // `maxAge`. It is not fetched again, yet the caller is told of success.
  system.dispatch(event('remote-query-fetch', fetch))
  await rest()
  expect(fetched).toHaveBeenCalledTimes(1)
  expect(heard('test-done')).toHaveLength(4)
})

test('without the server everybody is told, and an earlier copy stands in until the line is back', async () => {
  fetched.mockImplementation(async () => {
    throw new TypeError('no network')
  })
  const { system, heard } = page()
  await rest()
  await system.components.localDb.run('db/set-cache', { entries: [[['scripts', 's'], { id: 's', title: 'Kept' }]] })
  const shown = { query: ['scripts', 's'], cachePath: ['scripts', 's'] }
  const told = { ...shown, onSuccess, onFailure }
  // Three wishes for one record, of which two name handlers; hence two failures are heard. The
  // record shows the cached title and is marked as failed at the same time.
  for (const asked of [shown, told, told]) system.dispatch(event('remote-query-fetch', asked))
  await rest()
  expect(system.db.scripts?.['s']).toMatchObject({ title: 'Kept' })
  expect(system.read('fetch-state', 'scripts', 's')).toMatchObject({ failed: true })
  expect(heard('test-failed')).toHaveLength(2)
  fetched.mockImplementation(async () => answer(200, { queryResults: [[['scripts', 's'], { id: 's', title: 'New' }]] }))
  system.dispatch(event('channel-connected', { connectionId: 'c' }))
  await until(() => system.db.scripts?.['s']?.title === 'New')
  // One call for the three wishes together and one after the connection came back.
  expect(fetched).toHaveBeenCalledTimes(2)
})

test.each([
  ['the server', () => answer(500, { code: 'fault' })],
  ['a proxy', () => new Response('<html>', { status: 502 })],
])('what %s could not answer once is asked again after about a second', async (_who, refusal) => {
  const record = answer(200, { queryResults: [[['scripts', 's'], { id: 's', title: 'Here' }]] })
  fetched.mockResolvedValueOnce(refusal()).mockResolvedValueOnce(record)
  const { system } = page()
  system.process(event('channel-connected', { connectionId: 'c' }))
  await rest()
  system.dispatch(
    event('remote-query-fetch', { query: ['scripts', 's'], cachePath: ['scripts', 's'], maxAge: 3_600_000 }),
  )
  await rest()
  // `rest` does not move the clock, so the second attempt cannot have been made by a timer yet.
  // The failed one must not pass for a fresh copy either, although an hour would be young enough.
  expect(system.db.scripts?.['s']).toBeUndefined()
  await until(() => system.db.scripts?.['s'] !== undefined)
  expect(system.db.scripts?.['s']).toMatchObject({ title: 'Here' })
})

test('what becomes of records during a drag is there after it, and never in place of a later answer', async () => {
  const { system } = page()
  const told = (id: string, name: string) =>
    system.dispatch(event('records-changed', { queryResults: [[['accounts', id], { id, name }]] }))
  const name = (id: string) => system.db.accounts?.[id]?.name
  system.dispatch(event('set-ui-value', { key: 'dragging', value: true }))
  told('ines', 'Ines')
  told('ines', 'Ines Varga')
  told('sam', 'Sam')
  await rest()
  expect(name('ines')).toBeUndefined()
  system.dispatch(event('set-ui-value', { key: 'dragging', value: false }))
  await rest()
  // Nothing was shown during the drag, and both pieces of news about 'ines' were held back. On
  // release the later of the two is what counts.
  expect(name('ines')).toBe('Ines Varga')

  system.dispatch(event('set-ui-value', { key: 'dragging', value: true }))
  told('sam', 'Samuel')
  // This answer arrives after the held 'Samuel' and is newer than it. When the drag ends, the held
  // record must not be put over it.
  system.dispatch(
    event('remote-query-result', { results: [[['accounts', 'sam'], { id: 'sam', name: 'Samuel Okoro' }]] }),
  )
  system.dispatch(event('set-ui-value', { key: 'dragging', value: false }))
  await rest()
  expect(name('sam')).toBe('Samuel Okoro')
})

test('an answer that was overtaken by newer news changes nothing, and the next connection counts anew', async () => {
  const { system } = page()
  const told = (name: string, readAt: number) =>
    system.process(event('records-changed', { queryResults: [[['accounts', 'ines'], { id: 'ines', name }, readAt]] }))
  const name = () => system.db.accounts?.['ines']?.name
  told('Newer', 8)
  told('Older', 7)
  await rest()
  expect(name()).toBe('Newer')
  // Numbers are compared only within one connection. Here 7 was dropped after 8, but after a new
  // connection 1 is accepted; if the 8 were still remembered, a server counting from the start
  // again would not be heard for a long time.
  system.process(event('channel-connected', { connectionId: 'c' }))
  told('After a restart', 1)
  await rest()
  expect(name()).toBe('After a restart')
})

test.each([
  ['is signed in is there for the next visit', {}, 1],
  ['signs out is kept nowhere', { loggingOut: true }, 0],
])('what is heard of somebody who %s', async (_who, sessionState, kept) => {
  const { system } = page({ sessionState })
  const stored = {}
  // Takes the place of the page's storage before the account arrives, so that each key written can
  // be counted. While `loggingOut` is set, the count must stay at zero.
  system.components.storage = { set: (values: object) => Object.assign(stored, values) } as unknown as ClientStorage
  const account = { id: 'ida', complete: true } as AppDb['currentAccount']
  system.dispatch(event('remote-query-result', { results: [[['currentAccount'], account]] }))
  await rest()
  expect(Object.keys(stored)).toHaveLength(kept)
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { decode } from '#protocol'
import { effects, reportable, reportError } from './error-reports'
import { System } from './system'
import { testState } from './testing/page'
import { event } from './types'

const posted: Record<string, unknown>[] = []

beforeEach(() => {
  posted.length = 0
  vi.spyOn(console, 'error').mockReturnValue()
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => {
    posted.push(decode(body) as Record<string, unknown>)
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function page(enabled: boolean, analyticsKey = 'none'): System {
  const crashReport = { enabled, url: 'http://server/crash-reports' }
  return new System({ features: [], db: testState({ env: { clientConfig: { crashReport, analyticsKey } } }) })
}

test('nothing leaves the page unless the installation wants reports', () => {
  reportError(page(false), { kind: 'a--b', error: new Error('quiet') })
  expect(posted).toEqual([])
})

test('a report tells what was done but neither secrets nor what was written, and tells it once', () => {
  const system = page(true)
  system.history.push(event('change-content', { id: 'a', textOps: [{ pos: 0, insert: 'INT. HOUSE' }] }))
  const error = new Error('no way')
  const ops = [['change-content', { id: 'p', textOps: [{ pos: 0, insert: 'INT. HOUSE' }] }]]
  for (let count = 0; count < 2; count++)
    reportError(system, { kind: 'login--failed', error, data: { password: 'six-oh-four', status: 401, ops } })
  expect(posted).toHaveLength(1)
  expect(posted[0]).toMatchObject({
    kind: 'login--failed',
    error: { message: 'no way' },
    data: { password: '[removed]', status: 401 },
    events: ['change-content'],
  })
  expect(JSON.stringify(posted)).not.toContain('HOUSE')
})

test('names from the script and what somebody looked for stay here, also where they are keys', () => {
  const state = {
    analysis: { characters: { mara: { lines: 3 } }, names: { locations: new Set(['mara']) } },
    palette: { query: 'mara', results: [{ label: "Open '%1'", name: 'mara' }] },
    settings: { highlightedCharacters: new Set(['mara']) },
  }
  const told = JSON.stringify(reportable(state))
  expect(told).toContain('{"lines":3}')
  expect(told).not.toContain('mara')
})

test('product analytics gets an error in its own words, and no more of what happens than it needs', async () => {
  const captured: Record<string, unknown>[] = []
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => captured.push(JSON.parse(body)))
  const system = page(true, 'phc_project')
  const error = Object.assign(new TypeError('no way'), {
    stack:
      'TypeError: no way\n    at draw (https://velmora/assets/index.js?v=1:15:39696)\n    at https://velmora/assets/index.js:2:7',
  })
  reportError(system, { kind: 'sheet--draw', error, data: { text: 'INT. HOUSE' } })
  const happened = ['script_opened', 'browser_compatibility_checked'].map(
    (name) => [name, { result: 'warned' }] as const,
  )
  effects.analytics(system, happened)
  await vi.waitFor(() => expect(captured).toHaveLength(2), 30_000)
  expect(captured[0]).toMatchObject({
    token: 'phc_project',
    event: '$exception',
    properties: {
      $exception_level: 'error',
      $exception_list: [
        {
          type: 'TypeError',
          value: 'no way',
          stacktrace: {
            frames: [
              { function: '<anonymous>', lineno: 2, colno: 7 },
              { function: 'draw', filename: 'https://velmora/assets/index.js', lineno: 15, colno: 39696 },
            ],
          },
        },
      ],
    },
  })
  expect(JSON.stringify(captured)).not.toContain('HOUSE')
  expect(captured[1]).toMatchObject({ event: 'browser_compatibility_checked', properties: { result: 'warned' } })
})

test('a fault that comes back in other words does not flood the server', () => {
  const system = page(true)
  for (let count = 0; count < 50; count++) reportError(system, { kind: `loop--${count}` })
  expect(posted.length).toBeLessThan(10)
})

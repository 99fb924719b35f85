import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { decode } from '#protocol'
import { reportError } from './error-reports'
import { System } from './system'
import type { AppDb, AppEvent } from './types'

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

function page(enabled: boolean): System {
  const crashReport = { enabled, url: 'http://server/crash-reports' }
  const env = { platform: 'other', appName: 'Velmora', version: 'test', clientConfig: { crashReport } }
  return new System({ features: [], db: { topic: ['desk'], appId: 'velmorapro', env, ui: {} } as unknown as AppDb })
}

test('nothing leaves the page unless the installation wants reports', () => {
  reportError(page(false), { kind: 'a--b', error: new Error('quiet') })
  expect(posted).toEqual([])
})

test('a report tells what was done but neither secrets nor what was written, and tells it once', () => {
  const system = page(true)
  system.history.push(['change-content', { text: 'INT. HOUSE' }] as unknown as AppEvent)
  const error = new Error('no way')
  for (let count = 0; count < 2; count++)
    reportError(system, { kind: 'login--failed', error, data: { password: 'six-oh-four', status: 401 } })
  expect(posted).toHaveLength(1)
  expect(posted[0]).toMatchObject({
    kind: 'login--failed',
    error: { message: 'no way' },
    data: { password: '[removed]', status: 401 },
    events: ['change-content'],
  })
})

test('a fault that comes back in other words does not flood the server', () => {
  const system = page(true)
  for (let count = 0; count < 50; count++) reportError(system, { kind: `loop--${count}` })
  expect(posted.length).toBeLessThan(10)
})

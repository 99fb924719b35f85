/*
 * Checks how a client configuration is parsed, overridden by a user and pointed at another host.
 * The first import puts an in-memory IndexedDB in place, which the stored overrides need. That
 * database is shared by the tests here, so the one that writes an override also removes it.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, test, vi } from 'vitest'
import { parseClientConfig } from '#protocol/client-config'
import { resolveAppHost } from './app-host'
import { loadClientConfig } from './client-config-source'

const text = `{:apiUrl "http://localhost:8585" :webUrl "http://localhost:8585" :socketUrl "ws://localhost:8585"
 :filesUrl "http://localhost:8585" :server {:id "local" :name "Velmora"}
 :crashReport {:enabled false :url "http://localhost:8585/crash-reports"} :analyticsKey "none" :captchaKey "none"}`

afterEach(() => void vi.unstubAllGlobals())

test('a configuration is read whole, and what is wrong is named', () => {
  expect(parseClientConfig(text).server).toEqual({ id: 'local', name: 'Velmora' })
  // Each row replaces a piece of the text above, which must match it exactly. An unknown key is
  // reported at the map that holds it, and a missing one at the map that lacks it, here the root.
  const cases: [string, string, string][] = [
    [':id "local"', ':id " "', '[:server :id]'],
    [':id "local"', ':id "local" :extra 1', '[:server]'],
    ['"ws://localhost:8585"', '"http://localhost:8585"', '[:socketUrl]'],
    [':analyticsKey "none"', '', '[]'],
  ]
  for (const [from, to, path] of cases)
    expect(() => parseClientConfig(text.replace(from, to)), path).toThrow(`Invalid client configuration at ${path}`)
})

test('what a user changes holds from the next start on, until it is taken back', async () => {
  // A window without electronBridge leads to the browser's way, with fetch and IndexedDB.
  vi.stubGlobal('window', {})
  // A new Response for each call, since a body can be read just once.
  vi.stubGlobal('fetch', async () => new Response(text))
  const first = await loadClientConfig()
  expect(first.isOverridden).toBe(false)
  // The override is checked before it is stored, so a refused one leaves nothing behind.
  await expect(first.writeOverride('{:server {:id ""}}')).rejects.toThrow('[:server :id]')
  await first.writeOverride('{:apiUrl "http://other:1" :crashReport {:enabled true}}')
  const second = await loadClientConfig()
  expect(second.effective).toMatchObject({ apiUrl: 'http://other:1', webUrl: 'http://localhost:8585' })
  expect(second.isOverridden).toBe(true)
  expect((await loadClientConfig(undefined, { withOverrides: false })).isOverridden).toBe(false)
  await second.removeOverride()
  expect((await loadClientConfig()).isOverridden).toBe(false)
})

test('a configuration that does not arrive says so', async () => {
  vi.stubGlobal('window', {})
  vi.stubGlobal('fetch', async () => new Response('', { status: 500 }))
  await expect(loadClientConfig()).rejects.toThrow('Client configuration could not be loaded')
})

test('a developer points the own services elsewhere, and the page remembers it', async () => {
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: (key: string) => kept.get(key), setItem: kept.set.bind(kept) })
  vi.spyOn(console, 'warn').mockReturnValue()
  const at = (hostname: string, search = '') => resolveAppHost({ hostname, search })
  expect(at('velmora.example', '?app-host=other:1')).toBeUndefined()
  expect(at('localhost', '?app-host=http%3A%2F%2F')).toBeUndefined()
  expect(at('localhost', '?app-host=other:1')).toBe('other:1')
  // No address is asked for here, so the answer comes from what the line before stored.
  expect(at('127.0.0.1')).toBe('other:1')

  vi.stubGlobal('window', {})
  // The files are on a host of their own here, and the override must leave that alone while the
  // socket keeps its ws scheme.
  vi.stubGlobal(
    'fetch',
    async () => new Response(text.replace(':filesUrl "http://localhost:8585"', ':filesUrl "http://files"')),
  )
  expect((await loadClientConfig(undefined, { appHost: 'other:1' })).effective).toMatchObject({
    apiUrl: 'http://other:1',
    socketUrl: 'ws://other:1',
    filesUrl: 'http://files',
  })
})

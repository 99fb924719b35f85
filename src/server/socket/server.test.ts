/*
 * Checks how sockets begin and end, partly with a test client and partly with raw requests that no
 * page would send. All tests share one server. Those that close it start another on the same data
 * folder and put it in server.running, where the tests after them look for it.
 */
import { once } from 'node:events'
import { get } from 'node:http'
import { connect } from 'node:net'
import { expect, test, vi } from 'vitest'
import { startServer } from '../main'
import { TestClient } from '../testing/client'
import { refusal, testServer } from '../testing/server'
import { oldestPage } from './page-version'

const server = testServer()

test('a page that is too old for the server is told so, and gets no further', async () => {
  const ida = await server.signUp('ida@example.com')
  // Numbers are compared as numbers: 99 is below the 473 of the oldest page and 1000 is above it,
  // though as text both would sort the other way. The push is sent before the refusal, so it can
  // still be read afterwards.
  await expect(ida.connect('3.99.12')).rejects.toMatchObject(refusal('bad-request'))
  expect(await ida.nextPush('upgrade-required')).toEqual({ minimumVersion: oldestPage })
  for (const version of [oldestPage, '3.1000.0', 'dev']) {
    await expect(ida.connect(version)).resolves.toMatchObject({ accountId: ida.accountId })
    await ida.disconnect()
  }
})

test('a server that ends warns every window and answers what it was asked', async () => {
  const ida = await server.signUp('ida@example.com')
  const proof = { accountId: ida.accountId, password: 'correct horse', unlock: true }
  // The hello that follows must carry the session's present token, or it is refused as stale.
  ida.csrfToken = (await ida.request('reauthenticate', proof)).csrfToken
  await ida.connect()
  await server.running.warn(0)
  expect(await ida.nextPush('disconnect-warning')).toEqual({ seconds: 0 })
  const { draftId } = await ida.newScript()
  // Passwords take their time, so the quick command's answer finds the slow one under way.
  const slow = ida.send('set-password', { password: 'battery staple' })
  await ida.send('watch-topic', { topic: ['drafts', draftId] })
  // Closing waits for commands under way before it ends the sockets, so the slow one must still be
  // answered. Logging in after the restart shows that the new password was stored, too.
  await Promise.all([server.running.close(), ida.closed(), slow])
  server.running = await startServer({ dataFolder: server.dataFolder })
  await new TestClient(server.running.url).logIn('ida@example.com', 'battery staple')
})

test('a window that comes back while the server ends, by a line that was open already, holds nothing up', async () => {
  const ida = await server.signUp('ida@example.com')
  await ida.connect()
  const { host, port, origin } = new URL(server.running.url)
  const spare = connect(Number(port), '127.0.0.1')
  await once(spare, 'connect')
  const ended = server.running.close()
  // Once her socket has closed, the socket server takes nobody new, so the request below surely
  // comes too late.
  await ida.closed()
  const asked = { host, origin, connection: 'upgrade', upgrade: 'websocket', 'sec-websocket-version': '13' }
  const headers = Object.entries({ ...asked, 'sec-websocket-key': 'dGhlIHNhbXBsZSBub25jZQ==' })
  // The last element adds a line break to the one that joins it, which makes the empty line that
  // ends the headers.
  spare.write(['GET /socket HTTP/1.1', ...headers.map((header) => header.join(': ')), '\r\n'].join('\r\n'))
  expect(String((await once(spare, 'data'))[0])).toContain('503')
  await ended
  server.running = await startServer({ dataFolder: server.dataFolder })
})

test('a proxy that hides what a socket asks for is named in the log, once', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const askedThrough = (headers: Record<string, string>) =>
    new Promise((resolve) =>
      get(`${server.running.url}/socket`, { headers }, (answer) => resolve(answer.resume().statusCode)),
    )
  // Without a key it is just someone opening the address, and nothing is logged. A key without the
  // upgrade header shows that something on the way dropped it.
  expect(await askedThrough({})).toBe(426)
  expect(told).not.toHaveBeenCalled()
  for (let tries = 0; tries < 2; tries++) expect(await askedThrough({ 'sec-websocket-key': 'x' })).toBe(426)
  expect(told.mock.calls).toEqual([[expect.stringContaining('"Upgrade"')]])
})

test('a name that makes no address ends no server', async () => {
  // Ports end at 65535, so no URL can be made of this host.
  const headers = { host: '127.0.0.1:99999', origin: 'http://127.0.0.1', connection: 'upgrade', upgrade: 'websocket' }
  // An error settles it as well as an answer; what counts is that the sign-up afterwards still
  // finds a running server.
  await new Promise((resolve) =>
    get(`${server.running.url}/socket`, { headers }).on('error', resolve).on('response', resolve),
  )
  await server.signUp('ida@example.com')
})

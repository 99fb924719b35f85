/*
 * Checks by which address a visitor is counted and whether a request names this server. The tables
 * hand addresses or made-up requests to the functions themselves. The two tests between them start
 * a real server and reach it over HTTP, with the x-forwarded-for header playing the proxies, to
 * show that limits hit one address and spare another.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { decode, encode, transitType, type VisitorAnswer } from '#protocol'
import { networkOf } from '../accounts/tries'
import { startServer } from '../main'
import { mails } from '../testing/mail'
import { clientAddress, namesUs } from './exchange'

// IPv4 addresses count whole, IPv6 ones by their first four groups with the zeros written out:
// 2001:db8::5 becomes 2001:db8:0:0. Changing the last four groups therefore brings no new tries.
test.each([
  ['192.0.2.7', '192.0.2.7'],
  ['2001:db8:1:2:aaaa::1', '2001:db8:1:2'],
  ['2001:db8:1:2::', '2001:db8:1:2'],
  ['2001:db8::5', '2001:db8:0:0'],
  ['::1', '0:0:0:0'],
])('%s is counted as %s', (address, network) => {
  expect(networkOf(address)).toBe(network)
})

const addressSeen = (remoteAddress: string, forwardedFor: string) => {
  // Without a publicUrl clientAddress would return the socket's address and never look at the
  // header.
  const entrance = { publicUrl: 'https://velmora.example', proxies: ['10.0.0.2', '198.51.100.4'] }
  const request = { headers: { 'x-forwarded-for': forwardedFor }, socket: { remoteAddress } }
  return clientAddress(request as unknown as IncomingMessage, entrance)
}

test.each([
  ['the proxy of this machine', '127.0.0.1', '203.0.113.5'],
  ['a proxy that was named, seen over IPv6', '::ffff:10.0.0.2', '203.0.113.5'],
  ['nobody else in the same network', '10.0.0.3', '10.0.0.3'],
  ['nobody else', '8.8.8.8', '8.8.8.8'],
  ['nobody else, also over IPv6', '::ffff:8.8.8.8', '8.8.8.8'],
])('%s may say for whom it asks', (_, remoteAddress, expected) => {
  expect(addressSeen(remoteAddress, '203.0.113.5')).toBe(expected)
})

test.each([
  ['behind two proxies', '203.0.113.5, 198.51.100.4', '203.0.113.5'],
  ['who claims to be somebody else', '9.9.9.9, 203.0.113.5, 198.51.100.4', '203.0.113.5'],
  ['who claims to come from a proxy that nobody named', '9.9.9.9, 8.8.8.8', '8.8.8.8'],
  ['named with a port', '203.0.113.5:4711', '203.0.113.5'],
  ['named with a port, over IPv6', '[2001:db8::5]:4711', '2001:db8::5'],
  ['that nobody can read', '9.9.9.9, unknown', '10.0.0.2'],
])('a visitor %s is counted by their own address', (_, forwardedFor, expected) => {
  expect(addressSeen('10.0.0.2', forwardedFor)).toBe(expected)
})

async function freePort(): Promise<number> {
  // Port 0 lets the system choose. The port is released again before it is returned, because
  // startServer has to listen on it.
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  await new Promise((resolve) => server.close(resolve))
  return port
}

/** A server behind two proxies, and what it answers to somebody who comes from this address. */
async function proxiedServer() {
  const [dataFolder, port] = [mkdtempSync(join(tmpdir(), 'velmora-proxies-')), await freePort()]
  const publicUrl = 'https://velmora.example'
  const server = await startServer({ dataFolder, port, publicUrl, proxies: ['198.51.100.4'] })
  onTestFinished(async () => {
    await server.close()
    rmSync(dataFolder, { recursive: true })
  })
  // Every call is a new visitor: /hello gives a cookie and the CSRF token that belongs to it, and
  // the POST sends both back.
  const post = async (from: string, path: string, params: object) => {
    const headers = { origin: publicUrl, 'x-forwarded-for': `${from}, 198.51.100.4` }
    const hello = await fetch(`http://127.0.0.1:${port}/hello`, { headers })
    const { csrfToken } = decode(await hello.text()) as VisitorAnswer
    const [cookie = ''] = hello.headers.getSetCookie()
    const asked = { ...headers, cookie: cookie.split(';')[0]!, 'x-csrf-token': csrfToken, 'content-type': transitType }
    return (await fetch(`http://127.0.0.1:${port}${path}`, { method: 'POST', headers: asked, body: encode(params) }))
      .status
  }
  return { dataFolder, post }
}

test('of two visitors behind the same proxies one is shut out and the other is not', async () => {
  const { post } = await proxiedServer()
  const tryToSignIn = (from: string, name: string) =>
    post(from, '/login', { email: `${name}@example.com`, password: 'x', sessionDays: 0 })
  // Each guess names another account, so what runs out is the allowance of the address and not
  // that of one account.
  const guesses = Array.from({ length: 100 }, (_, tries) => tryToSignIn('203.0.113.5', `a${tries}`))
  expect(new Set(await Promise.all(guesses))).toEqual(new Set([401]))
  expect(await tryToSignIn('203.0.113.5', 'b')).toBe(429)
  expect(await tryToSignIn('203.0.113.6', 'b')).toBe(401)
})

test('who asks for new passwords in another’s name neither fills their mailbox nor keeps them out', async () => {
  const { dataFolder, post } = await proxiedServer()
  expect(await post('203.0.113.6', '/signup', { email: 'mara@example.com' })).toBe(200)
  const ask = (from: string) =>
    post(from, '/data', { request: ['request-password-reset', { email: 'mara@example.com' }] })
  for (let asked = 0; asked < 10; asked++) expect(await ask('203.0.113.5')).toBe(200)
  // The eleventh request from the first address is refused, the first from the other is answered.
  // Eleven were accepted in all, yet only one email was written.
  expect([await ask('203.0.113.5'), await ask('203.0.113.6')]).toEqual([429, 200])
  expect(mails(dataFolder).filter((mail) => mail.includes('/password_reset/'))).toHaveLength(1)
})

test.each([
  ['localhost:8585', true],
  ['127.0.0.1:8585', true],
  ['[::1]:8585', true],
  ['192.168.0.7', true],
  ['evil.example:8585', false],
  ['localhost.evil.example', false],
  ['127.0.0.1.evil.example', false],
])('a server without a public name is called %s: %s', (host, expected) => {
  // Host names that merely begin with localhost or an address must fail, since the whole name is
  // compared once its port is gone.
  const request = { headers: { host } } as unknown as IncomingMessage
  expect(namesUs(request, {})).toBe(expected)
  expect(namesUs(request, { publicUrl: 'https://velmora.example' })).toBe(true)
})

import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { PassThrough } from 'node:stream'
import { expect, test, vi } from 'vitest'
import { fetchPublic, isPublicAddress } from './public-web'

/** What the public addresses of these tests answer; all other requests are real. */
const publicPages: Record<string, Partial<IncomingMessage>> = {}
vi.mock('node:http', async (original) => {
  const real = await original<typeof import('node:http')>()
  const get = (url: URL, options: object, answer: (response: unknown) => void) => {
    const page = publicPages[url.href]
    if (!page) return real.get(url, options, answer as never)
    queueMicrotask(() => answer(Object.assign(new PassThrough(), page)))
    return new PassThrough()
  }
  return { ...real, get }
})

test.each([
  ['93.184.216.34', true],
  ['2606:4700:4700::1111', true],
  ['127.0.0.1', false],
  ['10.1.2.3', false],
  ['172.31.255.1', false],
  ['192.168.0.1', false],
  ['169.254.169.254', false],
  ['::1', false],
  ['::ffff:127.0.0.1', false],
  ['fe80::1', false],
  ['fd00::1', false],
  ['2002:7f00:1::', false],
  ['no address', false],
])('%s is public: %s', (address, expected) => {
  expect(isPublicAddress(address)).toBe(expected)
})

test('nothing of this machine or its networks is fetched, under whatever name', async () => {
  let asked = 0
  const server = createServer((_request, response) => {
    asked += 1
    response.end('secret')
  })
  await new Promise<void>((resolve) => server.listen(0, resolve))
  const { port } = server.address() as AddressInfo
  const limits = { limit: 1000, timeout: 2000 }
  for (const host of ['127.0.0.1', 'localhost', '[::1]', '2130706433', '0x7f.1', '0']) {
    await expect(fetchPublic(`http://${host}:${port}/`, limits), host).rejects.toMatchObject({ code: 'invalid' })
  }
  await expect(fetchPublic('file:///etc/passwd', limits)).rejects.toMatchObject({ code: 'invalid' })
  expect(asked).toBe(0)
  server.close()
})

test.each([
  'http://127.0.0.1/',
  'http://169.254.169.254/latest/meta-data',
  'http://localhost/',
  'file:///etc/passwd',
  '//[::1]/',
  'http://[',
])('a public address that sends on to %s leads nowhere', async (location) => {
  publicPages['http://93.184.216.34/'] = { statusCode: 302, headers: { location } }
  const fetched = fetchPublic('http://93.184.216.34/', { limit: 1000, timeout: 2000 })
  await expect(fetched).rejects.toMatchObject({ code: 'invalid' })
})

test('an address that only ever sends on is given up', async () => {
  publicPages['http://93.184.216.34/'] = { statusCode: 302, headers: { location: '/' } }
  const fetched = fetchPublic('http://93.184.216.34/', { limit: 1000, timeout: 2000 })
  await expect(fetched).rejects.toMatchObject({ code: 'invalid' })
})

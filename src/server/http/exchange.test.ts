import type { IncomingMessage } from 'node:http'
import { expect, test } from 'vitest'
import { clientAddress, networkOf } from './exchange'

test.each([
  ['192.0.2.7', '192.0.2.7'],
  ['2001:db8:1:2:aaaa::1', '2001:db8:1:2'],
  ['2001:db8:1:2::', '2001:db8:1:2'],
  ['2001:db8::5', '2001:db8:0:0'],
  ['::1', '0:0:0:0'],
])('%s is counted as %s', (address, network) => {
  expect(networkOf(address)).toBe(network)
})

test.each([
  ['the proxy of this machine', '127.0.0.1', '203.0.113.5'],
  ['a proxy seen over IPv6', '::ffff:10.0.0.2', '203.0.113.5'],
  ['nobody else', '8.8.8.8', '8.8.8.8'],
  ['nobody else, also over IPv6', '::ffff:8.8.8.8', '8.8.8.8'],
])('%s may say for whom it asks', (_, remoteAddress, expected) => {
  const request = { headers: { 'x-forwarded-for': '203.0.113.5' }, socket: { remoteAddress } }
  expect(clientAddress(request as unknown as IncomingMessage, 'https://velmora.example')).toBe(expected)
})

import type { IncomingMessage } from 'node:http'
import { expect, test } from 'vitest'
import { clientAddress, namesUs, networkOf } from './exchange'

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
  ['a proxy that was named, seen over IPv6', '::ffff:10.0.0.2', '203.0.113.5'],
  ['nobody else in the same network', '10.0.0.3', '10.0.0.3'],
  ['nobody else', '8.8.8.8', '8.8.8.8'],
  ['nobody else, also over IPv6', '::ffff:8.8.8.8', '8.8.8.8'],
])('%s may say for whom it asks', (_, remoteAddress, expected) => {
  const entrance = { publicUrl: 'https://velmora.example', proxies: ['10.0.0.2'] }
  const request = { headers: { 'x-forwarded-for': '203.0.113.5' }, socket: { remoteAddress } }
  expect(clientAddress(request as unknown as IncomingMessage, entrance)).toBe(expected)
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
  const request = { headers: { host } } as unknown as IncomingMessage
  expect(namesUs(request, {})).toBe(expected)
  expect(namesUs(request, { publicUrl: 'https://velmora.example' })).toBe(true)
})

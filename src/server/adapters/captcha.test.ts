import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { captcha } from './captcha'

let provider: Server | undefined
afterEach(() => void provider?.close())

/** A provider that knows one good token, and keeps what it was asked. */
async function withProvider() {
  const asked: string[] = []
  provider = createServer(async (request, response) => {
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk as Buffer)
    const given = new URLSearchParams(Buffer.concat(chunks).toString())
    asked.push(String(given))
    const action = given.get('response') === 'for-login' ? 'login' : 'signup'
    response.end(JSON.stringify({ success: given.get('response') !== 'bad', action }))
  })
  await new Promise<void>((resolve) => provider!.listen(0, '127.0.0.1', resolve))
  const checkUrl = `http://127.0.0.1:${(provider.address() as AddressInfo).port}`
  return { asked, proof: captcha({ siteKey: 'site', secret: 'hidden', scriptUrl: 'https://widget.example', checkUrl }) }
}

test('the provider says who is a person, and only for signing up', async () => {
  const { asked, proof } = await withProvider()
  const answers = ['good', 'bad', 'for-login', undefined].map((token) => proof.verify(token, '192.0.2.1'))
  expect(await Promise.all(answers)).toEqual([true, false, false, false])
  expect(asked).toContain('secret=hidden&response=good&remoteip=192.0.2.1')
})

test('nobody gets in while the provider is out of reach', async () => {
  const { proof } = await withProvider()
  vi.spyOn(console, 'error').mockReturnValue()
  provider!.close()
  provider!.closeAllConnections()
  await expect(proof.verify('good', '192.0.2.1')).rejects.toMatchObject({ body: { code: 'not-available' } })
})

test('without a provider everybody may sign up; the stand-in wants its box checked', async () => {
  expect(await captcha(undefined).verify(undefined, '')).toBe(true)
  expect(await captcha('test').verify(undefined, '')).toBe(false)
  expect(await captcha('test').verify('test', '')).toBe(true)
})

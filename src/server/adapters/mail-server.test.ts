import type { AddressInfo } from 'node:net'
import { createServer, type Server } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import type { Mail } from './mail'
import { mailFromEnvironment, mailServer } from './mail-server'

let server: Server | undefined
afterEach(() => void server?.close())

const mail = { to: 'ida@example.org', subject: 'Bienvenue à bord', text: 'Voilà.\n.\nA line that is one dot.' }
const outbox = () => {
  const kept: Mail[] = []
  return { kept, mailer: { isOutbox: true as const, send: (one: Mail) => void kept.push(one) } }
}

/** A mail server that takes everything and keeps what was said. */
async function listen(): Promise<{ url: string; said: () => string }> {
  let said = ''
  let isText = false
  server = createServer((socket) => {
    socket.write('220 here\r\n')
    socket.on('data', (chunk) => {
      said += chunk
      if (isText && !said.endsWith('\r\n.\r\n')) return
      const isData = /DATA\r\n$/.test(said)
      socket.write(isData ? '354 go on\r\n' : '250 fine\r\n')
      isText = isData
    })
    socket.on('error', () => undefined)
  })
  await new Promise<void>((resolve) => server!.listen(0, '127.0.0.1', resolve))
  return { url: `smtp://127.0.0.1:${(server.address() as AddressInfo).port}`, said: () => said }
}

test('an email leaves whole', async () => {
  const { url, said } = await listen()
  const { kept, mailer } = outbox()
  mailServer({ server: url, from: 'Velmora <post@example.org>' }, mailer).send(mail)
  await expect.poll(said).toContain('\r\n.\r\n')
  expect(said()).toContain('MAIL FROM:<post@example.org>')
  expect(said()).toContain('RCPT TO:<ida@example.org>')
  expect(kept).toEqual([])
})

test('one that can’t leave stays in the outbox', async () => {
  const { url } = await listen()
  server!.close()
  vi.spyOn(console, 'error').mockReturnValue()
  const { kept, mailer } = outbox()
  mailServer({ server: url, from: 'post@example.org' }, mailer).send(mail)
  await expect.poll(() => kept).toEqual([mail])
})

test('half a setting is none', () => {
  expect(mailFromEnvironment({})).toBeUndefined()
  expect(() => mailFromEnvironment({ VELMORA_MAIL: 'smtp://x' })).toThrow('VELMORA_MAIL_FROM')
  expect(() => mailFromEnvironment({ VELMORA_MAIL: 'mail.example.org' })).toThrow('must begin')
})

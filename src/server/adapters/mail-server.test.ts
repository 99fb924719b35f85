import { expect, test } from 'vitest'
import { mailFromEnvironment } from './mail-server'

test('half a setting is none', () => {
  expect(mailFromEnvironment({})).toBeUndefined()
  expect(() => mailFromEnvironment({ VELMORA_MAIL: 'smtp://x' })).toThrow('VELMORA_MAIL_FROM')
  expect(() => mailFromEnvironment({ VELMORA_MAIL: 'mail.example.org' })).toThrow('must begin')
})

test('emails are from an address, with a name or without', () => {
  const from = (sender: string) => () => mailFromEnvironment({ VELMORA_MAIL: 'smtp://x', VELMORA_MAIL_FROM: sender })
  expect(from('school office')).toThrow('VELMORA_MAIL_FROM')
  expect(from('office@harbour.example, head@harbour.example')).toThrow('VELMORA_MAIL_FROM')
  for (const sender of ['office@harbour.example', 'Harbour School, office <office@harbour.example>', 'root@localhost'])
    expect(from(sender)()).toMatchObject({ from: sender })
})

import { expect, test } from 'vitest'
import { mailFromEnvironment } from './mail-server'

test('half a setting is none', () => {
  expect(mailFromEnvironment({})).toBeUndefined()
  expect(() => mailFromEnvironment({ VELMORA_MAIL: 'smtp://x' })).toThrow('VELMORA_MAIL_FROM')
  expect(() => mailFromEnvironment({ VELMORA_MAIL: 'mail.example.org' })).toThrow('must begin')
})

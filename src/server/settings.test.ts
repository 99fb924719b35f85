import { afterEach, expect, test, vi } from 'vitest'
import { settingsFromEnvironment } from './settings'

afterEach(() => void vi.restoreAllMocks())

test.each([
  [{ VELMORA_URL: 'velmora.example.org' }, 'VELMORA_URL'],
  [{ VELMORA_URL: 'https://' }, 'VELMORA_URL'],
  [{ VELMORA_URL: 'https://example.org/velmora' }, '"https://example.org"'],
  [{ VELMORA_MAIL_FROM: 'desk@example.org' }, 'VELMORA_MAIL '],
  [{ VELMORA_MAIL: 'smtp://mail.example.org' }, 'VELMORA_MAIL_FROM'],
  [{ VELMORA_GOOGLE_SECRET: 'x' }, 'VELMORA_GOOGLE_ID'],
  [{ VELMORA_MODEL: 'llama3.2' }, 'VELMORA_MODEL_URL'],
  [{ VELMORA_LOG: 'all' }, 'VELMORA_LOG'],
])('%o is refused with a sentence that names %s', (environment, named) => {
  expect(() => settingsFromEnvironment(environment)).toThrow(named)
})

test('an address is taken as browsers write it, and a name that no setting has is told', () => {
  const told = vi.spyOn(console, 'warn').mockReturnValue()
  const environment = { VELMORA_URL: 'HTTPS://Velmora.Example.org/', VELMORA_PROT: '9000', VELMORA_TEST_PORT: '1' }
  expect(settingsFromEnvironment(environment)).toMatchObject({ publicUrl: 'https://velmora.example.org', port: 8585 })
  expect(told.mock.calls).toEqual([[expect.stringMatching(/no setting VELMORA_PROT$/)]])
})

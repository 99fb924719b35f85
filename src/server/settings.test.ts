/*
 * Feeds small environments to `settingsFromEnvironment` and checks what it refuses, warns of and
 * returns. Nothing is read from the real environment for the values under test, as each test
 * passes its own object.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { settingsFromEnvironment } from './settings'

afterEach(() => void vi.restoreAllMocks())

// The space after "VELMORA_MAIL " matters: the message also begins with VELMORA_MAIL_FROM, which
// would match without it. In the row with "weak=X" one code of two has a known name, so the counts
// differ; "W X" are two bare codes where four are needed.
test.each([
  [{ VELMORA_URL: 'velmora.example.org' }, 'VELMORA_URL'],
  [{ VELMORA_URL: 'https://' }, 'VELMORA_URL'],
  [{ VELMORA_URL: 'https://example.org/velmora' }, '"https://example.org"'],
  [{ VELMORA_MAIL_FROM: 'desk@example.org' }, 'VELMORA_MAIL '],
  [{ VELMORA_MAIL: 'smtp://mail.example.org' }, 'VELMORA_MAIL_FROM'],
  [{ VELMORA_GOOGLE_SECRET: 'x' }, 'VELMORA_GOOGLE_ID'],
  [{ VELMORA_MODEL: 'llama3.2' }, 'VELMORA_MODEL_URL'],
  [{ VELMORA_LOG: 'all' }, 'VELMORA_LOG'],
  [{ VELMORA_SWEEPSTAKES: 'https://example.org week=W weak=X' }, 'VELMORA_SWEEPSTAKES'],
  [{ VELMORA_SWEEPSTAKES: 'https://example.org W X' }, 'VELMORA_SWEEPSTAKES'],
])('%o is refused with a sentence that names %s', (environment, named) => {
  expect(() => settingsFromEnvironment(environment)).toThrow(named)
})

test('an address is taken as browsers write it, and a name that no setting has is told', () => {
  const told = vi.spyOn(console, 'warn').mockReturnValue()
  const environment = { VELMORA_URL: 'HTTPS://Velmora.Example.org/', VELMORA_PROT: '9000', VELMORA_TEST_PORT: '1' }
  expect(settingsFromEnvironment(environment)).toMatchObject({ publicUrl: 'https://velmora.example.org', port: 8585 })
  // Exactly one warning: VELMORA_TEST_PORT belongs to other programs and is passed over. The
  // misspelt port is not used either, hence 8585 above.
  expect(told.mock.calls).toEqual([[expect.stringMatching(/no setting VELMORA_PROT$/)]])
})

// Only the first "=" parts name and code, so "week=B=" gives "B=". In the second row no code
// starts with a known name, and four bare codes are dealt out by their place.
test.each([
  ['whole=D week=B=', { week: 'B=', whole: 'D' }],
  ['A B= C D', { 'first-day': 'A', week: 'B=', half: 'C', whole: 'D' }],
])('the codes "%s" go to whom they are for', (given, codes) => {
  const { sweepstakes } = settingsFromEnvironment({ VELMORA_SWEEPSTAKES: `https://example.org ${given}` })
  expect(sweepstakes).toEqual({ url: 'https://example.org', codes })
})

import type { ServerResponse } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { speechProvider } from '../testing/speech-provider'
import { elevenLabs, elevenLabsFromEnvironment } from './eleven-labs'
import { soundOf } from './mp3'
import { murf, murfFromEnvironment } from './murf'

const key = 'a-key-that-nobody-sees'
let provider: Awaited<ReturnType<typeof speechProvider>>
beforeEach(async () => {
  provider = await speechProvider()
})
afterEach(() => provider.close())

const both = () => ({
  ElevenLabs: elevenLabs(
    elevenLabsFromEnvironment({ VELMORA_ELEVENLABS_KEY: key, VELMORA_ELEVENLABS_URL: provider.url })!,
  ),
  Murf: murf(murfFromEnvironment({ VELMORA_MURF_KEY: key, VELMORA_MURF_URL: `${provider.url}/` })!),
})

test('both providers name their voices and say what they are asked to', async () => {
  const speeches = both()
  expect((await speeches.ElevenLabs.voices())[0]).toEqual({
    voiceId: 'ada',
    provider: 'eleven-labs',
    name: 'Ada',
    labels: { gender: 'female', age: 'middle-aged' },
  })
  expect((await speeches.Murf.voices())[0]).toMatchObject({ voiceId: 'en-US-terrell', name: 'Terrell' })
  const parts = [
    { text: 'It always has.', voiceId: 'ada' },
    { text: '—', voiceId: 'ben' },
    { text: 'No.', voiceId: 'ben' },
  ]
  for (const speech of Object.values(speeches)) {
    const { format, sound } = soundOf((await speech.speak('', parts))!)!
    // 64 kilobits a second are 8,000 bytes a second. Zero digits of precision allow a difference
    // below 0.5, so anything between 1.9 and 2.9 seconds passes.
    expect(format).toEqual({ sampleRate: 44_100, channels: 1, kilobits: 64 })
    // Two seconds and a pause, of 8,000 bytes each.
    expect(sound.length / 8000).toBeCloseTo(2.4, 0)
  }
  // The dash has no letter or digit and is never sent: two texts from each provider, in order.
  expect(provider.said).toEqual(['It always has.', 'No.', 'It always has.', 'No.'])
  expect([...provider.keys]).toEqual([key])
})

const refusing = (status: number, body: object) => (response: ServerResponse) => {
  response.writeHead(status).end(JSON.stringify(body))
}

/**
 * The status is 200 and one byte of the promised 9,000 arrives, so the failure comes only while
 * the body is read.
 */
const breakingOff = (response: ServerResponse) => {
  response.writeHead(200, { 'content-length': 9000 }).write('x')
  setTimeout(() => response.destroy(), 20)
}

// Two rows share status 401, so the reason must be looked at before the status. The first also
// echoes the key, which gives the check for leaks something to find.
test.each([
  ['its key is wrong', refusing(401, { detail: { status: 'invalid_api_key', message: key } }), 'key', true],
  ['its quota is used up', refusing(401, { detail: { status: 'quota_exceeded' } }), 'quota', true],
  ['it refuses a text', refusing(400, { detail: { status: 'content_against_policy' } }), 'refuses', false],
  ['it breaks off', breakingOff, 'reached', true],
  ['it is out of order', refusing(500, {}), 'later', true],
] as [string, NonNullable<typeof provider.answer>, string, boolean][])(
  'whoever listens reads why nothing is heard, and nobody the key: %s',
  async (_what, answer, word, concernsAll) => {
    const logged = vi.spyOn(console, 'warn').mockReturnValue()
    provider.answer = answer
    for (const [name, speech] of Object.entries(both())) {
      const fault = await speech
        .speak('', [{ text: 'My secret line.', voiceId: 'ada' }])
        .catch((error: unknown) => error)
      expect(fault).toMatchObject({ concernsAll, message: expect.stringMatching(new RegExp(`^${name}.*${word}`)) })
      expect(`${fault} ${JSON.stringify(logged.mock.calls)}`).not.toMatch(/a-key-that|secret line/)
    }
    logged.mockRestore()
  },
)

/*
 * Plays two speech services on one local HTTP server, told apart by path and key header. Requests
 * for voices get a fixed list; other requests must carry JSON with a text, which is noted before
 * it is answered. The test reads the noted texts and keys from the returned object.
 */
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { asMp3 } from '../adapters/mp3'

type Answer = (response: ServerResponse, text: string) => void | Promise<void>

/** Speaks as the providers of voices do, as well and as badly as a test wants it. */
export async function speechProvider() {
  const said: string[] = []
  const keys = new Set<unknown>()
  // The returned object is this very one, so an answer set by a test later on counts from the next
  // text.
  const provider = { answer: undefined as Answer | undefined }
  const server = createServer(async (request, response) => {
    // A request with neither header adds undefined, so a missing key shows as well.
    keys.add(request.headers['xi-api-key'] ?? request.headers['api-key'])
    const json = (value: object) => response.end(JSON.stringify(value))
    if (request.url === '/v1/voices')
      return json({
        voices: ['Ada', 'Ben', 'Cem'].map((name, index) => ({
          voice_id: name.toLowerCase(),
          name,
          labels: { gender: index ? 'male' : 'female', age: 'middle_aged', language: 'en' },
        })),
      })
    if (request.url === '/v1/speech/voices')
      return json([
        { voiceId: 'en-UK-hazel', displayName: 'Hazel (F)', gender: 'Female', locale: 'en-UK' },
        { voiceId: 'en-US-terrell', displayName: 'Terrell (M)', gender: 'Male', locale: 'en-US' },
      ])
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk as Buffer)
    const { text } = JSON.parse(String(Buffer.concat(chunks))) as { text: string }
    said.push(text)
    if (provider.answer) return provider.answer(response, text)
    const format = { sampleRate: 44_100, channels: 1, kilobits: 64 } as const
    // 44,100 zeros at 44,100 samples a second make one second of silence.
    const mp3 = await asMp3([new Float32Array(44_100)], format)
    return request.url!.startsWith('/v1/text-to-speech/')
      ? response.end(mp3)
      : json({ encodedAudio: Buffer.from(mp3).toString('base64') })
  })
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const close = () => {
    // Open connections are cut first, as an answer left unfinished would keep the server from
    // closing.
    server.closeAllConnections()
    server.close()
  }
  return Object.assign(provider, { url, said, keys, close })
}

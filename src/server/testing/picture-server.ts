import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

/** One dot, as a PNG. */
export const dot = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)
const film = Buffer.concat([Buffer.from([0, 0, 0, 24]), Buffer.from('ftypisom'), Buffer.alloc(64)])

/** Speaks as servers do whose models make pictures and films, as well and as badly as a test wants it. */
export async function pictureServer() {
  const asked: { path: string; body: string; key: string | undefined }[] = []
  const provider = {
    /** What stands under "data" for a picture. */
    picture: { b64_json: dot.toString('base64') } as object,
    /** What a film is at, each time that somebody asks; the last one stays. */
    states: ['queued', 'in_progress', 'completed'],
    film,
  }
  const say = (response: ServerResponse, answer: object) =>
    void response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(answer))
  const server = createServer(async (request, response) => {
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk as Buffer)
    const path = request.url!
    asked.push({ path, body: Buffer.concat(chunks).toString('latin1'), key: request.headers.authorization })
    if (path === '/v1/images/generations') return say(response, { data: [provider.picture] })
    if (path === '/files/dot.png') return void response.writeHead(200).end(dot)
    if (path.endsWith('/content')) return void response.writeHead(200).end(provider.film)
    if (!path.startsWith('/v1/videos')) return void response.writeHead(404).end('{}')
    const status = provider.states.length > 1 ? provider.states.shift() : provider.states[0]
    return say(response, { id: 'film/7', status })
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const close = () => {
    server.closeAllConnections()
    server.close()
  }
  return Object.assign(provider, { url, asked, close })
}

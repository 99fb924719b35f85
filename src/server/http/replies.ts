import { createReadStream, statSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { pipeline } from 'node:stream'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { transitType } from '#protocol'
import type { Context } from '../context'
import { encodeLong } from '../long-transit'
import { TurnsByKey } from '../turns'

type Headers = Record<string, string>

/** An answer, written when the route has done its work. */
export type Reply = (response: ServerResponse) => void | Promise<void>

/** In milliseconds. A film that somebody has paused isn't read on, either. */
const longestPause = 3_600_000

/** Whoever asks for something and doesn't read it would keep it in memory, and its file open, for ever. */
export const endUnread = (response: ServerResponse): void =>
  void response.setTimeout(longestPause, () => response.destroy())

/** Sends a file's bytes; whoever goes away in the middle, or a file that does, ends only this answer. */
export function sendFile(path: string, response: ServerResponse): void {
  pipeline(createReadStream(path), response, (error) => {
    if (error) response.destroy()
  })
}

/** The same for what a page asks for: it reads at once, however slow its line is. */
const longestSilence = 120_000

/** What is shorter isn't worth the while; the socket packs from here on, too. */
const worthPacking = 16 * 1024

const takesGzip = ({ req }: ServerResponse) => String(req.headers['accept-encoding']).includes('gzip')

export const data =
  (value: object, { status = 200, headers = {} }: { status?: number; headers?: Headers } = {}): Reply =>
  async (response) => {
    const bytes = await encodeLong(value)
    response.setTimeout(longestSilence)
    const common = { 'content-type': transitType, 'cache-control': 'no-store', ...headers }
    if (bytes.length < worthPacking || !takesGzip(response)) {
      response.writeHead(status, common).end(bytes)
      return
    }
    const packed = await promisify(gzip)(bytes, { level: 3 })
    response.writeHead(status, { ...common, 'content-encoding': 'gzip' }).end(packed)
  }

/** As many as a browser asks for at once. */
const answersOf = new TurnsByKey(6)

/**
 * An answer that may be long. Each account reads a few of them at once, and the next one is worked out when one of these
 * has arrived: nobody else waits for all of them, and they don't fill the memory.
 */
export function dataInTurn({ visitor, store }: Context, answer: () => object | Promise<object>): Reply {
  const { session } = visitor
  if (!session) return async (response) => data(await answer())(response)
  return (response) =>
    answersOf.take(session.accountId, async () => {
      if (response.destroyed) return
      const value = await answer()
      await store.onDisk()
      await data(value)(response)
      if (!response.destroyed) await new Promise((resolve) => response.once('close', resolve))
    })
}

export const plain =
  (content: string, type: string, headers: Headers = {}, status = 200): Reply =>
  (response) => {
    response.writeHead(status, { 'content-type': type, 'cache-control': 'no-cache', ...headers })
    response.end(content)
  }

export const redirect =
  (location: string): Reply =>
  (response) => {
    response.writeHead(303, { location, 'cache-control': 'no-store' })
    response.end()
  }

/** A stored file under the name that people will see; what browsers can show safely they may show. */
export const file =
  (path: string, name: string): Reply =>
  (response) => {
    const isPdf = name.endsWith('.pdf')
    response.writeHead(200, {
      'content-type': isPdf ? 'application/pdf' : 'application/octet-stream',
      'content-length': statSync(path).size,
      'content-disposition': `${isPdf ? 'inline' : 'attachment'}; filename*=UTF-8''${encodeURIComponent(name)}`,
      'x-content-type-options': 'nosniff',
      'cache-control': 'private, no-store',
    })
    sendFile(path, response)
  }

/** A picture or a clip; what stands behind its name never changes. Whoever signed in for one session leaves no copy. */
export const picture =
  ({ visitor }: Context, path: string, type: string): Reply =>
  (response) => {
    response.writeHead(200, {
      'content-type': type,
      'content-length': statSync(path).size,
      'x-content-type-options': 'nosniff',
      'cache-control': visitor.session?.days === 0 ? 'private, no-store' : 'private, max-age=31536000, immutable',
    })
    sendFile(path, response)
  }

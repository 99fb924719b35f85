import { readFileSync, statSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { Edition } from '#domain/document'
import { contentPolicy, fileTypes, type OutsideSources, pageOfEdition } from '#protocol/page-files'
import { sendFile } from './replies'
import { readable } from './routes'

/** Answers everything that the server itself has no address for: the page and what belongs to it. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void

const alreadySmall = new Set(['.woff2', '.woff', '.png', '.jpg', '.gif', '.mp3', '.webm'])

const brotli = (content: Buffer, quality: number) =>
  promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } })

/** What is larger takes long to become as small as it can be: whoever asks first doesn't wait for that. */
const smallFile = 20_000
const smallest = constants.BROTLI_MAX_QUALITY

const encoders = {
  br: (content: Buffer) => brotli(content, content.length > smallFile ? 5 : smallest),
  gzip: (content: Buffer) => promisify(gzip)(content),
}

/** One at a time: new passwords are worked out on the same threads. */
let packing: Promise<unknown> = Promise.resolve()

const isFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile() ?? false

/**
 * Files of a built page. Addresses without a file are the page's own routes, so they get the page. Beside it lies what
 * earlier builds had, for pages that are still open.
 */
export function builtPage(folder: string, edition: Edition, outside?: OutsideSources): PageHandler {
  const compressed = new Map<string, Promise<Buffer>>()
  const policies = new Map<string, string>()
  const pages = new Map<string, Buffer>()

  /** The page itself stays the one that this server came with, whatever is built meanwhile. */
  const contentOf = (path: string): Buffer => {
    if (extname(path) !== '.html') return readFileSync(path)
    const known = pages.get(path) ?? Buffer.from(pageOfEdition(readFileSync(path).toString(), edition))
    pages.set(path, known)
    return known
  }

  const find = (pathname: string): string | undefined =>
    [folder, `${folder}-earlier`].flatMap((place) => {
      const path = join(place, normalize(readable(pathname)))
      return path.startsWith(place + sep) && isFile(path) ? path : []
    })[0]

  const policyOf = (path: string) => {
    const known = policies.get(path) ?? contentPolicy(contentOf(path).toString(), outside)
    policies.set(path, known)
    return known
  }

  const compress = (path: string, encoding: keyof typeof encoders) => {
    const key = `${encoding} ${path}`
    const known = compressed.get(key)
    if (known) return known
    const content = contentOf(path)
    const first = encoders[encoding](content)
    compressed.set(key, first)
    if (encoding === 'br' && content.length > smallFile)
      packing = packing
        .then(() => brotli(content, smallest))
        .then((packed) => compressed.set(key, Promise.resolve(packed)))
    return first
  }

  return (request, response) => {
    const [pathname = '/'] = (request.url ?? '/').split('?')
    const wanted = find(pathname)
    if (!wanted && extname(pathname) !== '') {
      response.writeHead(404).end()
      return
    }
    const path = wanted ?? join(folder, 'index.html')
    const extension = extname(path)
    const headers = {
      'content-type': fileTypes[extension] ?? 'application/octet-stream',
      // Names under "assets" carry a version, so what stands behind one never changes.
      'cache-control': pathname.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      'access-control-allow-origin': '*',
      'x-content-type-options': 'nosniff',
      vary: 'accept-encoding',
      ...(extension === '.html' && { 'content-security-policy': policyOf(path) }),
    }
    const accepted = String(request.headers['accept-encoding'] ?? '')
    const encoding = accepted.includes('br') ? 'br' : accepted.includes('gzip') ? 'gzip' : undefined
    if (alreadySmall.has(extension)) {
      response.writeHead(200, headers)
      sendFile(path, response)
      return
    }
    if (!encoding) {
      response.writeHead(200, headers).end(contentOf(path))
      return
    }
    compress(path, encoding).then(
      (content) => {
        response.writeHead(200, { ...headers, 'content-encoding': encoding, 'content-length': content.length })
        response.end(content)
      },
      () => response.writeHead(500).end(),
    )
  }
}

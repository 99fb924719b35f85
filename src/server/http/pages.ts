import { createHash } from 'node:crypto'
import { readFileSync, statSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { isIP } from 'node:net'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { type Edition, editionNames } from '#domain/document'
import { sendFile } from './replies'

/** Answers everything that the server itself has no address for: the page and what belongs to it. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.aff': 'text/plain; charset=utf-8',
  '.dic': 'text/plain; charset=utf-8',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
}
const alreadySmall = new Set(['.woff2', '.woff', '.png', '.jpg', '.gif', '.mp3'])

const encoders = {
  br: (content: Buffer) => promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: (content: Buffer) => promisify(gzip)(content),
}

const isFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile() ?? false

/** The page as an edition shows it from its first moment: with its colours, its name and its mark. */
export const pageOfEdition = (html: string, edition: Edition): string =>
  html.replaceAll('velmorapro', edition).replaceAll(editionNames.velmorapro, editionNames[edition])

/** What a page may use from elsewhere, as sources of its content policy. */
export interface OutsideSources {
  /** The widget that tells people from programs: its script, its frames and what they ask. */
  captcha?: string | undefined
  /** Where errors are collected. */
  analytics?: string | undefined
}

const inlineScript = /<script>([\s\S]*?)<\/script>/g

/** Providers show their frames from other hosts of the same domain than their script's. */
function withSisters(url: string | undefined): string {
  if (url === undefined) return ''
  const { origin, protocol, hostname } = new URL(url)
  const [, ...domain] = hostname.split('.')
  return domain.length > 1 && !isIP(hostname) ? ` ${origin} ${protocol}//*.${domain.join('.')}` : ` ${origin}`
}

/**
 * The page runs its own scripts and shows its own pictures. Whatever a text from outside should manage to write into it
 * can neither run nor call anybody.
 */
export function contentPolicy(html: string, { captcha, analytics }: OutsideSources = {}): string {
  const hashes = Array.from(html.matchAll(inlineScript), ([, script]) => {
    // Browsers count lines of one kind only.
    const text = script!.replace(/\r\n?/g, '\n')
    return ` 'sha256-${createHash('sha256').update(text).digest('base64')}'`
  })
  const widget = withSisters(captcha)
  return [
    "default-src 'self'",
    `script-src 'self'${hashes.join('')}${widget}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self' data:",
    "media-src 'self' data: blob:",
    `connect-src 'self' data: blob:${widget}${analytics ? ` ${new URL(analytics).origin}` : ''}`,
    `frame-src${widget || " 'none'"}`,
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    "frame-ancestors 'self'",
  ].join('; ')
}

/** Files of a built page. Addresses without a file are the page's own routes, so they get the page. */
export function builtPage(folder: string, edition: Edition, outside?: OutsideSources): PageHandler {
  const compressed = new Map<string, Promise<Buffer>>()
  const policies = new Map<string, string>()

  const contentOf = (path: string): Buffer => {
    const content = readFileSync(path)
    return extname(path) === '.html' ? Buffer.from(pageOfEdition(content.toString(), edition)) : content
  }

  const policyOf = (path: string) => {
    const known = policies.get(path) ?? contentPolicy(contentOf(path).toString(), outside)
    policies.set(path, known)
    return known
  }

  const compress = (path: string, encoding: keyof typeof encoders) => {
    const key = `${encoding} ${path}`
    const known = compressed.get(key) ?? encoders[encoding](contentOf(path))
    compressed.set(key, known)
    return known
  }

  return (request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://page')
    const wanted = join(folder, normalize(decodeURI(pathname)))
    const inside = wanted.startsWith(folder + sep) && isFile(wanted)
    if (!inside && extname(pathname) !== '') {
      response.writeHead(404).end()
      return
    }
    const path = inside ? wanted : join(folder, 'index.html')
    const extension = extname(path)
    const headers = {
      'content-type': types[extension] ?? 'application/octet-stream',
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

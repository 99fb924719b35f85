import { createHash } from 'node:crypto'
import { isIP } from 'node:net'
import { type Edition, editionNames } from '#domain/document'

/** What a file of the built page is, by its ending. */
export const fileTypes: Record<string, string> = {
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
  '.webm': 'video/webm',
  '.vtt': 'text/vtt; charset=utf-8',
}

/** The page as an edition shows it from its first moment: with its colours, its name and its mark. */
export const pageOfEdition = (html: string, edition: Edition): string =>
  html.replaceAll('velmorapro', edition).replaceAll(editionNames.velmorapro, editionNames[edition])

/** What a page may use from elsewhere, as sources of its content policy. */
export interface OutsideSources {
  /** The widget that tells people from programs: its script, its frames and what they ask. */
  captcha?: string
  /** Where errors are collected. */
  analytics?: string
  /** Origins of the server, for a page that comes from elsewhere. */
  services?: readonly string[]
}

const inlineScript = /<script>((?:(?!<\/?script>)[\s\S])*)<\/script>/g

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
export function contentPolicy(html: string, { captcha, analytics, services = [] }: OutsideSources = {}): string {
  const hashes = Array.from(html.matchAll(inlineScript), ([, script]) => {
    // Browsers count lines of one kind only.
    const text = script!.replace(/\r\n?/g, '\n')
    return ` 'sha256-${createHash('sha256').update(text).digest('base64')}'`
  })
  const widget = withSisters(captcha)
  const own = ["'self'", ...services].join(' ')
  return [
    "default-src 'self'",
    `script-src 'self'${hashes.join('')}${widget}`,
    "style-src 'self' 'unsafe-inline'",
    `img-src ${own} data: blob:`,
    "font-src 'self' data:",
    `media-src ${own} data: blob:`,
    `connect-src ${own} data: blob:${widget}${analytics ? ` ${new URL(analytics).origin}` : ''}`,
    `frame-src${widget || " 'none'"}`,
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    "frame-ancestors 'self'",
  ].join('; ')
}

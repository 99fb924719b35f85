import type { IncomingMessage } from 'node:http'
import { isIP } from 'node:net'
import { hostname } from 'node:os'
import { StringDecoder } from 'node:string_decoder'
import { earlierSessionCookie, sessionCookie, transitType } from '#protocol'
import type { Sessions } from '../accounts/sessions'
import type { Context } from '../context'
import { decodeLong } from '../long-transit'
import { Refusal } from '../refusal'
import { formParts } from './form-data'

/** Origins of the pages that native shells show; they reach the server from another host. */
const shellOrigins = new Set(['app://-'])

export const isShell = (origin: string | undefined): boolean => origin === undefined || shellOrigins.has(origin)

/** How people reach this server. */
export interface Entrance {
  /** The name that it has for them; what stands in front of it sends them on. */
  publicUrl?: string
  /** Addresses of what may say for whom it asks, beside this machine. */
  proxies?: readonly string[]
}

/**
 * Whether the request names this server. Another site whose name leads here all of a sudden could otherwise read what
 * only this machine or its network gets to see.
 */
export function namesUs({ headers }: IncomingMessage, { publicUrl }: Entrance): boolean {
  if (publicUrl) return true
  const name = (headers.host ?? '').replace(/:\d+$/, '').toLowerCase()
  const own = hostname().toLowerCase()
  return isIP(name.replace(/^\[|\]$/g, '')) > 0 || ['', 'localhost', own, `${own}.local`].includes(name)
}

/** The address under which the asker sees this server. */
export function baseUrl({ headers, socket }: IncomingMessage, { publicUrl }: Entrance): string {
  if (publicUrl) return publicUrl
  const asked = `http://${headers.host}`
  return /^[\w.:[\]-]+$/.test(headers.host ?? '') && URL.canParse(asked)
    ? asked
    : `http://127.0.0.1:${socket.localPort}`
}

/** A network address by itself: a server that listens for IPv6 sees IPv4 ones written like the others, and some name a port. */
const plainAddress = (text: string): string =>
  text
    .trim()
    .replace(/^\[(.+)\](?::\d+)?$|^([\d.]+):\d+$/, '$1$2')
    .replace(/^::ffff:(?=\d+\.)/i, '')

/**
 * From where a request comes. Whatever stands in front of a server with a public address adds the one that it was asked
 * from, so the asker is the last who isn't one of them; what stands before that anybody may have written.
 */
export function clientAddress({ headers, socket }: IncomingMessage, { publicUrl, proxies = [] }: Entrance): string {
  const remoteAddress = plainAddress(socket.remoteAddress ?? '')
  if (!publicUrl) return remoteAddress
  const isTrusted = (address: string) => /^(?:127\.|::1$)/.test(address) || proxies.includes(address)
  const way = [...String(headers['x-forwarded-for'] ?? '').split(','), remoteAddress].map(plainAddress)
  let asker = remoteAddress
  for (const address of way.reverse()) {
    if (!isIP(address)) break
    asker = address
    if (!isTrusted(address)) break
  }
  return asker
}

/** Browsers name the page that asks. Only our own pages and those of the shells may read answers or open sockets. */
export function originAllowed(request: IncomingMessage, entrance: Entrance): boolean {
  const { origin } = request.headers
  return isShell(origin) || origin === new URL(baseUrl(request, entrance)).origin
}

export const bearerToken = ({ headers }: IncomingMessage): string | undefined =>
  headers.authorization?.match(/^Bearer (\w+)$/)?.[1]

const cookie = ({ headers }: IncomingMessage, name: string): string | undefined =>
  headers.cookie?.match(new RegExp(`(?:^|;\\s*)${name}=(\\w+)`))?.[1]

/** The session that a browser has under the name without a port; the one of another server on this machine isn't ours. */
function earlierToken(request: IncomingMessage, sessions: Sessions, url: string): string | undefined {
  const token = sessionCookie(url) === earlierSessionCookie ? undefined : cookie(request, earlierSessionCookie)
  return sessions.visitor(token).session && token
}

export function sessionToken(request: IncomingMessage, sessions: Sessions, url: string): string | undefined {
  return bearerToken(request) ?? cookie(request, sessionCookie(url)) ?? earlierToken(request, sessions, url)
}

const lastSessionCookie = (url: string) => `last-${sessionCookie(url)}`

/** Of the account's session that a browser had last. It stays when somebody signs out: by it their browser is known. */
export const lastSessionToken = (request: IncomingMessage, url: string): string | undefined =>
  cookie(request, lastSessionCookie(url))

/** The cookies after a session has begun or, with an empty token, ended; `days` 0 means until the browser is closed. */
export function sessionCookies(
  request: IncomingMessage,
  sessions: Sessions,
  url: string,
  { token, days, isAccounts }: NonNullable<Context['newSession']>,
): string[] {
  const { origin } = request.headers
  const fromShell = origin !== undefined && isShell(origin)
  const site = fromShell
    ? 'SameSite=None; Secure; Partitioned'
    : `SameSite=Lax${url.startsWith('https') ? '; Secure' : ''}`
  const written = (name: string, value: string) => {
    const lasting = days > 0 || value === '' ? `; Max-Age=${value ? days * 86_400 : 0}` : ''
    return `${name}=${value}; Path=/; HttpOnly; ${site}${lasting}`
  }
  const earlier = earlierToken(request, sessions, url) ? [written(earlierSessionCookie, '')] : []
  const last = isAccounts ? [written(lastSessionCookie(url), token)] : []
  return [written(sessionCookie(url), token), ...last, ...earlier]
}

async function* chunksOf(request: IncomingMessage, limit: number): AsyncGenerator<Buffer> {
  let size = 0
  for await (const chunk of request) {
    size += chunk.length
    if (size > limit) throw new Refusal('too-large', 'This is too large to be sent.')
    yield chunk
  }
}

/** Each piece is put into its place when it comes: to join 20 MB at the end would take long. */
async function readBytes(request: IncomingMessage, limit: number): Promise<Buffer> {
  const announced = Number(request.headers['content-length'] ?? 0)
  const whole = Buffer.allocUnsafeSlow(Math.min(announced, limit))
  const rest: Buffer[] = []
  let size = 0
  for await (const chunk of chunksOf(request, limit)) {
    if (rest.length === 0 && size + chunk.length <= whole.length) size += chunk.copy(whole, size)
    else rest.push(chunk)
  }
  return rest.length > 0 ? Buffer.concat([whole.subarray(0, size), ...rest]) : whole.subarray(0, size)
}

async function readText(request: IncomingMessage, limit: number): Promise<string> {
  const decoder = new StringDecoder()
  const parts: string[] = []
  for await (const chunk of chunksOf(request, limit)) parts.push(decoder.write(chunk))
  return parts.join('') + decoder.end()
}

export interface Body {
  params: Record<string, unknown>
  file?: File
}

async function paramsFrom(text: string): Promise<Record<string, unknown>> {
  if (text === '') return {}
  let value: unknown
  try {
    value = await decodeLong(text, true)
  } catch {
    throw new Refusal('bad-request', 'The request could not be read.')
  }
  if (typeof value !== 'object' || Array.isArray(value) || value instanceof Set) {
    throw new Refusal('bad-request', 'The request could not be read.')
  }
  return value as Record<string, unknown>
}

/** Bytes that somebody may send at once. Who isn't signed in has little to say, and no files. */
export const bodyLimits = { visitor: 64 * 1024, account: 21 * 1024 * 1024 }

/** Transit text, or form data with "file" and the rest in "body-params". */
export async function readBody(request: IncomingMessage, limit: number): Promise<Body> {
  const type = request.headers['content-type'] ?? ''
  if (!type.startsWith('multipart/form-data')) {
    const text = await readText(request, limit)
    if (text !== '' && !type.startsWith(transitType)) {
      throw new Refusal('unsupported-type', `Requests are written as ${transitType}.`)
    }
    return { params: await paramsFrom(text) }
  }
  const parts = formParts(await readBytes(request, limit), type)
  if (!parts) throw new Refusal('bad-request', 'The upload could not be read.')
  const [file, params] = [parts.get('file'), parts.get('body-params')]
  return {
    params: await paramsFrom(params?.content.toString() ?? ''),
    ...(file?.fileName !== undefined && { file: new File([file.content as Uint8Array<ArrayBuffer>], file.fileName) }),
  }
}

/** The fields of a plain HTML form. */
export async function readForm(request: IncomingMessage): Promise<Body> {
  const bytes = await readBytes(request, 10_000)
  return { params: Object.fromEntries(new URLSearchParams(bytes.toString())) }
}

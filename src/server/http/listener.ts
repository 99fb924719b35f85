import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http'
import { newId } from '#domain/ids'
import { sameText } from '../accounts/tokens'
import { Context, type Services } from '../context'
import { logger } from '../log'
import { Refusal } from '../refusal'
import {
  baseUrl,
  bearerToken,
  bodyLimits,
  clientAddress,
  type Entrance,
  isShell,
  lastSessionToken,
  namesUs,
  originAllowed,
  readBody,
  readForm,
  sessionCookies,
  sessionToken,
} from './exchange'
import { refusalPage } from './information-pages'
import type { PageHandler } from './pages'
import { data, endUnread } from './replies'
import { matchRoute, type Route } from './routes'

const log = logger('http')

const diskIsFull = (error: unknown): boolean =>
  error instanceof Error && 'code' in error && (error.code === 'SQLITE_FULL' || error.code === 'ENOSPC')

/**
 * What of an error people may see; the rest is in the log, under the reference. `asked` names what failed, without the
 * values that came along: there may be tokens among them.
 */
export function refusalFor(error: unknown, asked: string): Refusal {
  if (error instanceof Refusal) return error
  if (diskIsFull(error)) {
    log.error(`${asked} failed: the disk is full`)
    return new Refusal('fault', 'The disk of this server is full, so nothing can be saved. Tell whoever runs it.')
  }
  const reference = newId().slice(0, 8)
  log.error(`${asked} failed, reference ${reference}`, error)
  return new Refusal('fault', ['Something went wrong on our end, please try again later. (Reference %1)', reference])
}

const otherName = 'This server has another name. Whoever runs it can say in VELMORA_URL how people reach it.'

const allowedHeaders = [
  'content-type',
  'authorization',
  'x-csrf-token',
  'x-app-version',
  'x-velmora-operation',
  'x-velmora-account-id',
].join(', ')

function allowShell(request: IncomingMessage, response: ServerResponse): void {
  const { origin } = request.headers
  response.setHeader('vary', 'origin')
  if (origin === undefined || !isShell(origin)) return
  response.setHeader('access-control-allow-origin', origin)
  response.setHeader('access-control-allow-credentials', 'true')
  response.setHeader('access-control-allow-headers', allowedHeaders)
}

async function handle(
  services: Services,
  entrance: Entrance,
  { handle, method, path, isForm, fromElsewhere, needsNoToken, bodyLimit }: Route,
  parts: string[],
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const { url: asked = '/', headers } = request
  allowShell(request, response)
  try {
    const url = baseUrl(request, entrance)
    const visitor = services.sessions.visitor(sessionToken(request, services.sessions, url))
    if (method === 'POST') {
      if (!fromElsewhere && !originAllowed(request, entrance)) throw new Refusal('forbidden', otherName)
      const given = String(headers['x-csrf-token'] ?? '')
      const isTheirs = visitor.csrfToken !== undefined && sameText(given, visitor.csrfToken)
      if (!isTheirs && !isForm && !needsNoToken) throw new Refusal('stale-csrf')
    }
    // Words that were written in a session that has ended are still their writer's.
    const isKnown = visitor.session ?? visitor.expiredFor
    const limit = bodyLimit ?? bodyLimits[isKnown ? 'account' : 'visitor']
    if (method === 'POST') await services.freeSpace.askForMessage(Number(headers['content-length'] ?? limit))
    const body = method === 'GET' ? { params: {} } : isForm ? await readForm(request) : await readBody(request, limit)
    const context = new Context(services, visitor, {
      address: clientAddress(request, entrance),
      url,
      isShell: isShell(headers.origin),
      lastSession: lastSessionToken(request, url),
      apiKey: bearerToken(request),
      file: body.file,
    })
    const reply = await handle({ ...body, context, parts, query: new URL(asked, url).searchParams })
    if (context.newSession) {
      response.setHeader('set-cookie', sessionCookies(request, services.sessions, url, context.newSession))
    }
    await services.store.onDisk()
    endUnread(response)
    await reply(response)
  } catch (error) {
    if (response.headersSent) {
      log.error('an answer broke off', error)
      response.destroy()
      return
    }
    const refusal = refusalFor(error, `${method} ${path}`)
    const isOpened = method === 'GET' && headers.accept?.includes('text/html')
    const reply = isOpened ? refusalPage({ services }, refusal) : data(refusal.body, { status: refusal.status })
    await reply(response)
  }
}

/** Finds who answers an address: one of the server's own routes, else the page. */
export function listener(
  services: Services,
  routes: readonly Route[],
  page: PageHandler,
  entrance: Entrance,
): RequestListener {
  let toldOfProxy = false
  /** Pages ask like this when no socket opens: who gets the answer reaches the server in every other way. */
  const refuseWithoutUpgrade = (request: IncomingMessage, response: ServerResponse) => {
    if (request.headers['sec-websocket-key'] && !toldOfProxy) {
      toldOfProxy = true
      log.error('nobody can write: the proxy before this server must pass on the headers "Upgrade" and "Connection"')
    }
    allowShell(request, response)
    response.writeHead(426, { upgrade: 'websocket' }).end()
  }
  const answer: RequestListener = (request, response) => {
    if (!namesUs(request, entrance)) {
      response.writeHead(421, { 'content-type': 'text/plain; charset=utf-8' })
      response.end(otherName)
      return
    }
    const parts = (request.url ?? '/').split('?')[0]!.split('/')
    if (parts.join('/') === '/socket') {
      refuseWithoutUpgrade(request, response)
      return
    }
    const matching = routes.flatMap((route) => {
      const found = matchRoute(route, parts)
      return found ? [{ route, found }] : []
    })
    if (request.method === 'OPTIONS' && matching.length > 0) {
      allowShell(request, response)
      response.writeHead(204).end()
      return
    }
    const match = matching.find(({ route }) => route.method === request.method)
    if (match) void handle(services, entrance, match.route, match.found, request, response)
    else if (request.method === 'GET' || request.method === 'HEAD') {
      endUnread(response)
      page(request, response)
    } else response.writeHead(405).end()
  }
  return (request, response) => {
    try {
      answer(request, response)
    } catch (error) {
      // An address with a zero in it, for instance.
      log.info('a request that makes no sense', error)
      response.writeHead(400).end()
    }
  }
}

import type { IncomingMessage, Server } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'
import {
  type ClientFrame,
  decodeFromOutside,
  encode,
  type Hello,
  type HelloAnswer,
  type ServerFrame,
  signOfLife,
} from '#protocol'
import { anything, check, id, optional, position, record, text, tuple, wholeNumber } from '#protocol/shape'
import type { Visitor } from '../accounts/sessions'
import { sameText } from '../accounts/tokens'
import type { CallTable } from '../call'
import { Context, type Services } from '../context'
import {
  baseUrl,
  bodyLimits,
  clientAddress,
  type Entrance,
  namesUs,
  originAllowed,
  sessionToken,
} from '../http/exchange'
import { refusalFor } from '../http/listener'
import { logger } from '../log'
import { decodeLong, isLongText } from '../long-transit'
import { checked, Refusal } from '../refusal'
import { leaveAllTopics } from '../sync/leave'
import { Connection } from './connections'
import { isTooOld, oldestPage } from './page-version'

const log = logger('socket')

const frameLimit = 16 * 1024 * 1024
const helloTime = 10_000
/** Of one account. */
const mostWindows = 200
const keepAliveTime = 25_000
/** A long script may be on its way to a page for as long as this, and nothing else comes through. */
const longestSilence = 2 * keepAliveTime + 10_000

const clientFrame = record({ call: position, command: tuple(text, anything) })
const hello = record({
  appVersion: text,
  csrfToken: text,
  token: optional(text),
  accountId: optional(id),
  version: optional(wholeNumber),
})

/** What all sockets of a server share. */
export interface Surroundings {
  services: Services
  calls: CallTable
  entrance: Entrance
  /** Commands that are not answered yet. */
  underWay: Set<Promise<void>>
}

export interface Sockets {
  /** Answers what was asked, and ends all of them; what isn't done when `late` has come is cut off. */
  end: (late: Promise<void>) => Promise<void>
}

function greet(services: Services, cookieToken: string | undefined, { token, csrfToken }: Hello): Visitor {
  const visitor = services.sessions.visitor(token ?? cookieToken)
  if (visitor.expiredFor) throw new Refusal('session-expired', undefined, { sessionExpired: true })
  if (!visitor.csrfToken || !sameText(visitor.csrfToken, csrfToken)) throw new Refusal('stale-csrf')
  return visitor
}

const hasLost = ({ store }: Services, { accountId, version }: Hello): boolean =>
  (accountId !== undefined && !store.find('accounts', accountId) && !store.find('formerAccounts', accountId)) ||
  (version !== undefined && !store.knowsVersion(version))

/** One window's socket, from its first frame to its end. */
export function serve(
  { services, calls, entrance, underWay }: Surroundings,
  socket: WebSocket,
  request: IncomingMessage,
): void {
  const url = baseUrl(request, entrance)
  const address = clientAddress(request, entrance)
  const isLocal = address === '::1' || address.endsWith('127.0.0.1')
  const late = setTimeout(() => socket.close(4001, 'No hello'), helloTime)
  let alive = true
  const keepAlive = setInterval(() => {
    if (!alive) socket.terminate()
    // A window that only listens would outlive its session.
    if (visitor.session && !services.sessions.holds(visitor.session.id)) connection?.close()
    alive = false
    socket.ping()
    // Pages don't hear of pings, and a machine that slept isn't told that its line has ended.
    if (connection) send(signOfLife)
  }, keepAliveTime)
  let visitor: Visitor = {}
  let connection: Connection | undefined

  const start = (params: unknown): object => {
    const said: Hello = checked(hello, params)
    visitor = greet(services, sessionToken(request, services.sessions, url), said)
    const { session } = visitor
    if (session && services.connections.ofAccount(session.accountId).length >= mostWindows) {
      throw new Refusal('too-many-tries', 'Too many windows are open. Please close some of them.')
    }
    if (isTooOld(said.appVersion)) {
      send({ push: ['upgrade-required', { minimumVersion: oldestPage }] })
      throw new Refusal('bad-request', 'This page is too old for the server.')
    }
    // It slept, or had no line, when the account was deleted with all of its sessions.
    if (!session && said.accountId && services.store.find('formerAccounts', said.accountId))
      send({ push: ['account-deleted', {}] })
    clearTimeout(late)
    connection = new Connection(socket, visitor.session?.accountId, visitor.session?.id, !isLocal)
    services.connections.add(connection)
    return {
      accountId: connection.accountId,
      connectionId: connection.id,
      longestSilence,
      ...(session?.accountId !== said.accountId && hasLost(services, said) && { wentBack: true }),
    } satisfies HelloAnswer
  }

  const perform = ([name, params]: ClientFrame['command']): object | Promise<object> => {
    if (!connection) {
      if (name !== 'hello') throw new Refusal('bad-request', 'The first command must be "hello".')
      return start(params)
    }
    if (visitor.session && !services.sessions.use(visitor.session)) {
      throw new Refusal('session-expired', undefined, { sessionExpired: true })
    }
    return calls.perform(new Context(services, visitor, { address, url, connection }), name, params)
  }

  const send = (frame: ServerFrame) => {
    if (connection) connection.send(frame)
    else socket.send(encode(frame))
  }

  const receive = (frame: unknown, fault?: unknown): void => {
    const { call, command } = check(clientFrame, frame) as ClientFrame
    const refuse = (error: unknown) => {
      const refusal = refusalFor(error, `command ${command[0]}`)
      send({ call, error: refusal.body })
      if (!connection || refusal.code === 'session-expired') socket.close(4002, 'Refused')
    }
    if (fault) {
      refuse(fault)
      return
    }
    try {
      // Answers must leave in the order of the versions they speak of, so a finished one does not wait for a promise.
      const answer = perform(command)
      if (answer instanceof Promise) {
        const answered = answer.then((value) => send({ call, answer: value })).catch(refuse)
        underWay.add(answered)
        void answered.finally(() => underWay.delete(answered))
      } else send({ call, answer })
    } catch (error) {
      refuse(error)
    }
  }

  socket.on('pong', () => {
    alive = true
  })
  const failed = (error: unknown) => {
    log.warn('an unreadable frame', error)
    socket.close(1007, 'Unreadable')
  }

  /** Set while a long frame is read in pieces; those behind it wait, so that they count in their order. */
  let reading: Promise<void> | undefined
  socket.on('message', (message) => {
    alive = true
    const bytes = message as Buffer
    if (!visitor.session && bytes.length > bodyLimits.visitor) {
      socket.close(1009, 'Too long')
      return
    }
    try {
      if (!reading && !isLongText(bytes)) {
        receive(decodeFromOutside(String(bytes)))
        return
      }
    } catch (error) {
      failed(error)
      return
    }
    const read = Promise.resolve(reading)
      .then(async () => {
        const frame = await decodeLong(bytes, true)
        receive(frame, await services.freeSpace.askForMessage(bytes.length).catch((fault: unknown) => fault))
      })
      .catch(failed)
      .finally(() => {
        if (reading === read) reading = undefined
      })
    reading = read
  })
  socket.on('error', (error) => log.info('a socket failed', error))
  socket.on('close', () => {
    clearTimeout(late)
    clearInterval(keepAlive)
    if (!connection) return
    services.connections.remove(connection)
    leaveAllTopics(services, connection)
  })
}

export function acceptSockets(server: Server, services: Services, calls: CallTable, entrance: Entrance): Sockets {
  const surroundings: Surroundings = { services, calls, entrance, underWay: new Set() }
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: frameLimit,
    // Keystrokes are not worth the work; whole documents are.
    // The threshold counts only where each message is packed for itself.
    // Browsers pack each letter all the same: reading one waits for no others.
    perMessageDeflate: {
      concurrencyLimit: 200,
      threshold: 16 * 1024,
      serverNoContextTakeover: true,
      zlibDeflateOptions: { level: 3 },
    },
  })
  server.on('upgrade', (request, stream, head) => {
    if (request.url?.split('?')[0] !== '/socket') {
      stream.end('HTTP/1.1 404 Not Found\r\n\r\n')
      return
    }
    if (!namesUs(request, entrance) || !originAllowed(request, entrance)) {
      stream.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, stream, head, (socket) => serve(surroundings, socket, request))
  })
  return {
    async end(late) {
      await Promise.race([Promise.all(surroundings.underWay), late])
      // A window may come back by a line that was open already. Nobody would end that any more.
      sockets.close()
      const ends = Array.from(sockets.clients, (socket) => {
        void late.then(() => socket.terminate())
        const end = new Promise((resolve) => socket.once('close', resolve))
        socket.close(1012, 'The server restarts')
        return end
      })
      await Promise.all(ends)
    },
  }
}

import { type AppEvent, type Dispatch, event, logger } from '#page/core'
import {
  decode,
  type ErrorBody,
  encode,
  errorStatus,
  type Hello,
  type HelloAnswer,
  type LocalErrorCode,
  type ServerFrame,
  type StateValues,
} from '#protocol'
import { withParams } from './answers'
import type { ChannelMessage } from './types'

const log = logger('channel')

/** As much of a browser's socket as the channel uses. */
export interface SocketLike {
  send: (text: string) => void
  close: () => void
  onopen: (() => void) | null
  onmessage: ((event: { data: unknown }) => void) | null
  onclose: (() => void) | null
  onerror: (() => void) | null
}

export interface ChannelOptions {
  dispatch: Dispatch
  /** Hands a push of the server to whoever knows its name. */
  push: (name: string, params: object) => void
  /** Where to connect and what to say first, as it is now. Nothing: not yet. */
  greeting: () => { url: string; hello: Hello } | undefined
  /** A refusal as people read it. */
  inWords: (error: ErrorBody) => ErrorBody
  /** The server's answer to the first frame was no. */
  refused: (error: ErrorBody) => void
  /** Several sockets in a row ended before they were open. */
  neverOpened: () => void
  openSocket: (url: string) => SocketLike
}

interface Call {
  message: ChannelMessage
  timer?: ReturnType<typeof setTimeout>
}

const usualTimeout = 30_000
/** A server answers the greeting at once. Until it has, nobody knows how long it may be silent. */
const longestGreeting = 30_000
const withoutTimeout: ReadonlySet<string> = new Set([
  // The rejoin and the stall check ask these again.
  'ops-message',
  'resume-topic',
  // As long as a model goes on with its words, its server waits for them, and says so when they stay out.
  'generate-ai-alternate',
  'edit-left-paragraph',
  'write-scene-synopsis',
])
/** Of these only the newest counts. */
const throttled: ReadonlySet<string> = new Set(['selection-broadcast', 'chat-typing'])
const throttlePause = 1_000
const longestPause = 30_000
/** A server that starts anew refuses some sockets, too. */
const patientFailures = 2
const helloCall = 0
/** The server hangs up on whoever sends more bytes at once. */
const longestFrame = 16 * 1024 * 1024
const mostBytesOfLetter = 3
/** What others do in this time is drawn together: where a hundred write, each letter by itself would take all of the page. */
const betweenPushes = 50

const isTooLong = (frame: string) =>
  frame.length * mostBytesOfLetter > longestFrame && new TextEncoder().encode(frame).length > longestFrame

/**
 * The window's one socket. It connects when it is told to and from then on keeps itself connected. Every command ends
 * here, exactly once: by the server's answer, or by a failure of our own making.
 */
export class Channel {
  connected = false
  #socket: SocketLike | undefined
  #wanted = false
  #failures = 0
  #retry: ReturnType<typeof setTimeout> | undefined
  #lastCall = helloCall
  readonly #calls = new Map<number, Call>()
  #pushes: (readonly [name: string, params: object])[] = []
  #pushTimer: ReturnType<typeof setTimeout> | undefined
  #pushedAt = Number.NEGATIVE_INFINITY
  /** What the server has promised; without a promise nobody counts. */
  #longestSilence: number | undefined
  #silence: ReturnType<typeof setTimeout> | undefined
  /** The newest message of a throttled kind, while another one has just left. */
  readonly #held = new Map<string, ChannelMessage | undefined>()

  constructor(private readonly options: ChannelOptions) {}

  /** A new connection, whatever stands now. */
  connect(): void {
    this.#wanted = true
    this.#failures = 0
    this.#drop()
    this.#open()
  }

  disconnect(): void {
    this.#wanted = false
    clearTimeout(this.#retry)
    this.#drop()
  }

  send(message: ChannelMessage): void {
    const [name] = message.command
    if (!throttled.has(name)) this.#send(message)
    else if (this.#held.has(name)) this.#held.set(name, message)
    else {
      this.#held.set(name, undefined)
      setTimeout(() => this.#release(name), throttlePause)
      this.#send(message)
    }
  }

  #release(name: string): void {
    const newest = this.#held.get(name)
    this.#held.delete(name)
    if (newest) this.send(newest)
  }

  #send(message: ChannelMessage): void {
    if (!this.#socket || !this.connected) {
      this.#fail(message, 'offline')
      return
    }
    const call = ++this.#lastCall
    const [name] = message.command
    const frame = encode({ call, command: message.command })
    if (isTooLong(frame)) {
      this.#fail(message, { code: 'too-large' })
      return
    }
    const timer = withoutTimeout.has(name)
      ? undefined
      : setTimeout(() => this.#end(call, 'timeout'), message.timeout ?? usualTimeout)
    this.#calls.set(call, { message, timer })
    this.#socket.send(frame)
  }

  #open(): void {
    clearTimeout(this.#retry)
    const greeting = this.options.greeting()
    const socket = greeting && this.#newSocket(greeting.url)
    if (!socket) {
      this.#openLater()
      return
    }
    this.#socket = socket
    const current = (act: () => void) => () => {
      if (this.#socket === socket) act()
    }
    let opened = false
    socket.onopen = current(() => {
      opened = true
      socket.send(encode({ call: helloCall, command: ['hello', greeting.hello] }))
    })
    socket.onmessage = ({ data }) => {
      if (this.#socket === socket) this.#receive(data)
    }
    const ended = () => {
      this.#drop()
      if (!opened && this.#failures === patientFailures) this.options.neverOpened()
      this.#openLater()
    }
    socket.onclose = current(ended)
    this.#silence = setTimeout(ended, longestGreeting)
    socket.onerror = current(() => log.info('the socket failed'))
  }

  #newSocket(url: string): SocketLike | undefined {
    try {
      return this.options.openSocket(url)
    } catch (error) {
      log.warn('no socket', error)
      return undefined
    }
  }

  #openLater(): void {
    if (!this.#wanted) return
    const longest = Math.min(longestPause, 500 * 2 ** this.#failures++)
    clearTimeout(this.#retry)
    // Pages that lost the server together must not come back in the same instant.
    this.#retry = setTimeout(() => this.#open(), longest * (0.5 + Math.random() / 2))
  }

  /** A line can be dead and not end: after a sleep, or where a router forgot it. */
  #awaitSign(): void {
    clearTimeout(this.#silence)
    if (this.#longestSilence !== undefined) this.#silence = setTimeout(() => this.connect(), this.#longestSilence)
  }

  #receive(data: unknown): void {
    this.#awaitSign()
    let frame: ServerFrame
    try {
      frame = decode(String(data)) as ServerFrame
    } catch (error) {
      log.error('an unreadable frame', error)
      return
    }
    if ('push' in frame) {
      this.#pushes.push(frame.push)
      const wait = this.#pushedAt + betweenPushes - performance.now()
      if (wait <= 0) this.#tellPushes()
      else this.#pushTimer ??= setTimeout(() => this.#tellPushes(), wait)
      return
    }
    // What came before an answer counts before it.
    this.#tellPushes()
    if (frame.call === helloCall) this.#greeted(frame)
    else if ('error' in frame) this.#end(frame.call, this.options.inWords(frame.error))
    else this.#answer(frame.call, frame.answer)
  }

  #tellPushes(): void {
    clearTimeout(this.#pushTimer)
    this.#pushTimer = undefined
    if (this.#pushes.length === 0) return
    this.#pushedAt = performance.now()
    for (const push of this.#pushes.splice(0)) this.options.push(...push)
  }

  #greeted(frame: { answer: object } | { error: ErrorBody }): void {
    if ('error' in frame) {
      log.warn('the server refused the connection', frame.error.code)
      this.options.refused(frame.error)
      return
    }
    const { longestSilence, ...greeted } = frame.answer as HelloAnswer
    this.#longestSilence = longestSilence
    this.#awaitSign()
    this.#failures = 0
    this.connected = true
    this.options.dispatch(event('channel-connected', greeted))
  }

  #take(call: number): ChannelMessage | undefined {
    const found = this.#calls.get(call)
    this.#calls.delete(call)
    clearTimeout(found?.timer)
    return found?.message
  }

  #answer(call: number, response: { queryResults?: StateValues }): void {
    const message = this.#take(call)
    const { queryResults } = response
    if (queryResults) this.options.dispatch(event('records-changed', { queryResults }))
    if (message?.onSuccess) this.options.dispatch(withParams(message.onSuccess, { response }))
  }

  #end(call: number, reason: LocalErrorCode | ErrorBody): void {
    const message = this.#take(call)
    if (message) this.#fail(message, reason)
  }

  #fail({ onFailure }: ChannelMessage, reason: LocalErrorCode | ErrorBody): void {
    if (onFailure) this.options.dispatch(refusal(onFailure, reason))
  }

  /** Ends the connection and all that waited for it. */
  #drop(): void {
    this.#tellPushes()
    this.#longestSilence = undefined
    clearTimeout(this.#silence)
    const socket = this.#socket
    this.#socket = undefined
    if (socket) {
      socket.onopen = socket.onmessage = socket.onclose = socket.onerror = null
      socket.close()
    }
    const waiting = [...this.#calls.keys()]
    const wasConnected = this.connected
    this.connected = false
    for (const call of waiting) this.#end(call, 'disconnected')
    if (wasConnected) this.options.dispatch(event('channel-disconnected'))
  }
}

export function refusal(event: AppEvent, reason: LocalErrorCode | ErrorBody): AppEvent {
  if (typeof reason === 'string') return withParams(event, { error: { code: reason } })
  const { code, message } = reason
  return withParams(event, {
    response: { status: code ? errorStatus[code] : errorStatus.fault, body: reason },
    error: { code, message },
  })
}

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AppEvent, event } from '#page/core'
import { type ClientFrame, decode, encode, type RemoteSelection, type ServerFrame, signOfLife } from '#protocol'
import { Channel, type SocketLike } from './channel'
import type { ChannelMessage, Refused } from './types'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

class Socket implements SocketLike {
  onopen: SocketLike['onopen'] = null
  onmessage: SocketLike['onmessage'] = null
  onclose: SocketLike['onclose'] = null
  onerror: SocketLike['onerror'] = null
  readonly frames: ClientFrame[] = []
  send = (text: string) => void this.frames.push(decode(text) as ClientFrame)
  close = () => undefined
  say = (frame: ServerFrame) => this.onmessage?.({ data: encode(frame) })
  greet(longestSilence?: number) {
    this.onopen?.()
    this.say({ call: 0, answer: { connectionId: 'c', longestSilence } })
  }
}

function setUp() {
  const sockets: Socket[] = []
  const events: AppEvent[] = []
  const channel = new Channel({
    dispatch: (event) => void events.push(event),
    push: (name, params) => void events.push([name, params] as unknown as AppEvent),
    greeting: () => ({ url: 'ws://server/socket', hello: { appVersion: '1', csrfToken: 'csrf' } }),
    inWords: (error) => error,
    refused: (error) => void events.push(event('connection-refused', { error })),
    neverOpened: () => void events.push(event('look-for-sockets')),
    openSocket: () => {
      const socket = new Socket()
      sockets.push(socket)
      return socket
    },
  })
  const ask = () =>
    channel.send({
      command: ['leave-topic', { topic: ['drafts', 'd'] }],
      onSuccess: event('test-done', { own: 0 }),
      onFailure: event('test-failed', { own: 0 }),
    })
  const ends = () =>
    events.flatMap(([name, params]) =>
      name === 'test-done' ? 'done' : name === 'test-failed' ? (params as Refused).error!.code : [],
    )
  return { channel, sockets, events, ask, ends }
}

test('a command ends once: by its answer, its refusal, its time or the end of the line', () => {
  const { channel, sockets, ask, ends } = setUp()
  ask()
  expect(ends()).toEqual(['offline'])
  channel.connect()
  const [socket] = sockets
  socket!.greet()
  for (let call = 0; call < 4; call++) ask()
  socket!.say({ call: 1, answer: {} })
  socket!.say({ call: 2, error: { code: 'forbidden' } })
  expect(ends()).toEqual(['offline', 'done', 'forbidden'])
  vi.advanceTimersByTime(29_999)
  socket!.say({ call: 3, answer: {} })
  vi.advanceTimersByTime(1)
  socket!.say({ call: 4, answer: {} })
  expect(ends()).toEqual(['offline', 'done', 'forbidden', 'done', 'timeout'])
  ask()
  socket!.onclose?.()
  expect(ends().slice(5)).toEqual(['disconnected'])
})

test('a caret that wanders is told once a second', () => {
  const { channel, sockets } = setUp()
  channel.connect()
  sockets[0]!.greet()
  const selection = { paragraphId: 'p', orderPath: ['document', 'order'], length: 0 }
  const move = (offset: number) =>
    channel.send({ command: ['selection-broadcast', { topic: ['drafts', 'd'], selection: { ...selection, offset } }] })
  const told = () =>
    sockets[0]!.frames.slice(1).map(({ command }) => (command[1] as { selection: RemoteSelection }).selection.offset)
  for (let offset = 0; offset < 5; offset++) move(offset)
  expect(told()).toEqual([0])
  vi.advanceTimersByTime(1_000)
  expect(told()).toEqual([0, 4])
  vi.advanceTimersByTime(5_000)
  move(7)
  expect(told()).toEqual([0, 4, 7])
})

test('what no server takes fails by itself, and the line stands', () => {
  const { channel, sockets, events } = setUp()
  channel.connect()
  sockets[0]!.greet()
  const text = 'é'.repeat(9 * 1024 * 1024)
  const draft = { document: { order: [], paragraphs: { p: { id: 'p', kind: 'action', content: { text } } } } }
  const command = ['fork-request', { topic: ['drafts', 'd'], syncSession: { pending: [] }, draft }] as const
  channel.send({ command, onFailure: ['test-failed', {}] } as unknown as ChannelMessage)
  expect(events.at(-1)).toMatchObject(['test-failed', { error: { code: 'too-large' } }])
  expect(sockets[0]!.frames).toHaveLength(1)
})

test('a page that gets no socket open, again and again, asks once what lies between', () => {
  const { channel, sockets, events } = setUp()
  channel.connect()
  for (let tries = 0; tries < 6; tries++) {
    sockets.at(-1)!.onclose?.()
    vi.advanceTimersByTime(60_000)
  }
  expect(events).toEqual([event('look-for-sockets')])
})

test('a lost line is taken up again, with growing pauses, until the page hangs up', () => {
  const { channel, sockets, events } = setUp()
  channel.connect()
  sockets[0]!.greet()
  sockets[0]!.onclose?.()
  expect(events.map(([name]) => name)).toEqual(['channel-connected', 'channel-disconnected'])
  vi.advanceTimersByTime(500)
  expect(sockets).toHaveLength(2)
  sockets[1]!.onclose?.()
  vi.advanceTimersByTime(499)
  expect(sockets).toHaveLength(2)
  vi.advanceTimersByTime(501)
  expect(sockets).toHaveLength(3)
  channel.disconnect()
  vi.advanceTimersByTime(100_000)
  expect(sockets).toHaveLength(3)
})

test('a line on which nothing is heard any more is given up, though nobody says that it has ended', () => {
  const { channel, sockets, events } = setUp()
  channel.connect()
  sockets[0]!.greet(40_000)
  for (let signs = 0; signs < 3; signs++) {
    vi.advanceTimersByTime(39_999)
    sockets[0]!.say(signOfLife)
  }
  expect(sockets).toHaveLength(1)
  vi.advanceTimersByTime(40_000)
  expect(sockets).toHaveLength(2)
  expect(events.at(-1)).toEqual(event('channel-disconnected'))
  // A server that makes no promise may be silent.
  sockets[1]!.greet()
  vi.advanceTimersByTime(1_000_000)
  expect(sockets).toHaveLength(2)
})

test('a line that dies before the greeting is answered is given up, too', () => {
  const { channel, sockets } = setUp()
  channel.connect()
  sockets[0]!.onopen?.()
  vi.advanceTimersByTime(31_000)
  expect(sockets).toHaveLength(2)
  sockets[1]!.greet()
  vi.advanceTimersByTime(1_000_000)
  expect(sockets).toHaveLength(2)
})

import type { WebSocket } from 'ws'
import { newId } from '#domain/ids'
import { encode, type Id, type Pushes, type PushName, type ServerFrame } from '#protocol'
import { logger } from '../log'
import { encodeLong, isLong } from '../long-transit'
import { TurnsByKey } from '../turns'

const log = logger('socket')

/** Bytes that may wait for a client; one that doesn't read is disconnected, not skipped. */
const unreadLimit = 64 * 1024 * 1024

/** A frame as it is sent, the same bytes for everybody; a long one is still being written. */
type Written = Buffer | Promise<Buffer>

const written = (frame: ServerFrame): Written => (isLong(frame) ? encodeLong(frame) : Buffer.from(encode(frame)))

/** Others' long frames don't wait for all that one account asks for. */
const framesOf = new TurnsByKey()

/** One window's socket after its first frame. */
export class Connection {
  readonly id: Id = newId()
  /** Frames leave in their order: those behind a long one wait for it. */
  private underWay: Promise<void> | undefined

  constructor(
    private readonly socket: WebSocket,
    readonly accountId: Id | undefined,
    readonly sessionId: Id | undefined,
    /** On the same machine packing takes longer than sending. */
    private readonly compress: boolean,
  ) {}

  /** Its window has closed, maybe while something was worked out for it. */
  get isGone(): boolean {
    return this.socket.readyState !== this.socket.OPEN
  }

  send(frame: ServerFrame): void {
    const isAnswer = isLong(frame) && this.accountId !== undefined
    this.sendWritten(isAnswer ? framesOf.take(this.accountId, () => encodeLong(frame)) : written(frame))
  }

  sendWritten(frame: Written): void {
    if (Buffer.isBuffer(frame) && !this.underWay) {
      this.sendText(frame)
      return
    }
    const sent = Promise.all([frame, this.underWay])
      .then(([text]) => this.sendText(text))
      .catch((error: unknown) => {
        log.error('a long frame could not be written', error)
        this.socket.terminate()
      })
      .finally(() => {
        if (this.underWay === sent) this.underWay = undefined
      })
    this.underWay = sent
  }

  private sendText(text: Buffer): void {
    if (this.isGone) return
    if (this.socket.bufferedAmount > unreadLimit) this.socket.terminate()
    else this.socket.send(text, { compress: this.compress, binary: false })
  }

  push<P extends PushName>(name: P, params: Pushes[P]): void {
    this.send({ push: [name, params] })
  }

  close(): void {
    this.socket.close(4000, 'The session has ended')
  }
}

/** All open sockets that have said hello. */
export class Connections {
  private readonly open = new Set<Connection>()

  add(connection: Connection): void {
    this.open.add(connection)
  }

  remove(connection: Connection): void {
    this.open.delete(connection)
  }

  [Symbol.iterator](): IterableIterator<Connection> {
    return this.open.values()
  }

  ofAccount(accountId: Id): Connection[] {
    return [...this.open].filter((connection) => connection.accountId === accountId)
  }

  closeSession(sessionId: Id): void {
    for (const connection of this.open) if (connection.sessionId === sessionId) connection.close()
  }

  /** The frame is written once, however many get it. */
  push<P extends PushName>(connections: Iterable<Connection>, name: P, params: Pushes[P]): void {
    let frame: Written | undefined
    for (const connection of connections) {
      frame ??= written({ push: [name, params] })
      connection.sendWritten(frame)
    }
  }
}

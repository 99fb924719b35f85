import type { WebSocket } from 'ws'
import { newId } from '#domain/ids'
import { encode, type Id, type Pushes, type PushName, type ServerFrame } from '#protocol'

/** Bytes that may wait for a client; one that doesn't read is disconnected, not skipped. */
const unreadLimit = 64 * 1024 * 1024

/** One window's socket after its first frame. */
export class Connection {
  readonly id: Id = newId()

  constructor(
    private readonly socket: WebSocket,
    readonly accountId: Id | undefined,
    readonly sessionId: Id | undefined,
    /** On the same machine packing takes longer than sending. */
    private readonly compress: boolean,
  ) {}

  send(frame: ServerFrame): void {
    this.sendText(encode(frame))
  }

  sendText(text: string): void {
    if (this.socket.readyState !== this.socket.OPEN) return
    if (this.socket.bufferedAmount > unreadLimit) this.socket.terminate()
    else this.socket.send(text, { compress: this.compress })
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
    let text: string | undefined
    for (const connection of connections) {
      text ??= encode({ push: [name, params] } satisfies ServerFrame)
      connection.sendText(text)
    }
  }
}

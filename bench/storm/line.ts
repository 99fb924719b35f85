import { EventEmitter } from 'node:events'
import type { SocketLike } from '#page/sync'
import type { Clock } from './clock'

/** The server's end, as much of it as the server uses. */
class ServerEnd extends EventEmitter {
  readonly OPEN = 1
  readyState = 1
  readonly bufferedAmount = 0

  constructor(private readonly line: Line) {
    super()
  }

  send = (frame: string | Buffer) => this.line.tellPage(String(frame))
  close = () => this.line.end()
  terminate = () => this.line.end()
  ping = () => this.line.ping()
}

/** How a line treats what is sent over it. */
export interface Weather {
  /** Milliseconds until a frame arrives. */
  delay: () => number
  /** It stands, and nothing comes through. */
  isSilent: boolean
}

/** One page's connection. Frames arrive in their order, or not at all. */
export class Line implements SocketLike {
  onopen: (() => void) | null = null
  onmessage: ((event: { data: unknown }) => void) | null = null
  onclose: (() => void) | null = null
  onerror: (() => void) | null = null
  readonly server = new ServerEnd(this)
  /** When the last frame arrives, up and down. */
  readonly #last = { up: 0, down: 0 }
  #isOpen = true
  /** Something is on its way. */
  get isBusy(): boolean {
    return Math.max(this.#last.up, this.#last.down) > this.clock.now
  }

  /** Nothing comes through, and the page doesn't know it yet. */
  get isDead(): boolean {
    return this.weather.isSilent && this.onclose !== null
  }

  constructor(
    private readonly clock: Clock,
    private readonly page: object,
    private readonly house: object,
    private readonly weather: Weather,
    /** What goes down is looked at. */
    private readonly watch: (frame: string) => void,
  ) {}

  #carry(way: 'up' | 'down', arrive: () => void): void {
    if (this.weather.isSilent) return
    const { clock } = this
    const due = Math.max(this.#last[way], clock.now + this.weather.delay())
    this.#last[way] = due
    clock.after(due - clock.now, arrive, way === 'up' ? this.house : this.page)
  }

  open(): void {
    this.#carry('down', () => this.onopen?.())
  }

  send(frame: string): void {
    if (this.#isOpen)
      this.#carry('up', () => this.server.readyState === 1 && this.server.emit('message', Buffer.from(frame)))
  }

  tellPage(frame: string): void {
    if (this.server.readyState !== 1) return
    this.watch(frame)
    this.#carry('down', () => this.#isOpen && this.onmessage?.({ data: frame }))
  }

  ping(): void {
    this.#carry('down', () => this.#isOpen && this.#carry('up', () => this.server.emit('pong')))
  }

  /** The page hangs up, or is gone: what it had sent still arrives. */
  close(): void {
    this.#isOpen = false
    this.#carry('up', () => this.#endServer())
  }

  /** The server hangs up. */
  end(): void {
    this.#endServer()
    this.#carry('down', () => this.#endPage())
  }

  /** Neither side gets anything more; each may notice at once or when it has heard nothing for long. */
  cut(notices: { page: boolean; server: boolean }): void {
    this.weather.isSilent = true
    if (notices.server) this.clock.after(0, () => this.#endServer(), this.house)
    if (notices.page) this.clock.after(0, () => this.#endPage(), this.page)
  }

  #endPage(): void {
    if (!this.#isOpen) return
    this.#isOpen = false
    const { onclose } = this
    this.onclose = null
    onclose?.()
  }

  #endServer(): void {
    if (this.server.readyState !== 1) return
    this.server.readyState = 3
    this.server.emit('close')
  }
}

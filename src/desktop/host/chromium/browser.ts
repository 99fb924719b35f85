import { type ChildProcess, spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { Connection, type Message } from './connection'

export interface BrowserOptions {
  /** The program itself; the first of the usual names that starts unless said otherwise. */
  executable: string
  profile: string
  isHeadless: boolean
  /** More of the browser's own switches. */
  switches?: readonly string[]
}

interface TargetInfo {
  targetId: string
  type: string
  url: string
}

/** "about:blank" would get tabs and an address line. */
const emptyPage = 'data:text/html,'

/** Chromium as root, in containers and test machines, runs only without its sandbox. */
const isRoot = process.getuid?.() === 0

/** One Chromium with a profile of its own, steered over its pipe. */
export class Browser {
  readonly #process: ChildProcess
  readonly #connection: Connection
  readonly #known = new Set<string>()
  readonly #awaited: { url: string | undefined; found: (targetId: string) => void }[] = []
  /** Something in the browser opened a page that nobody asked for. */
  onForeignPage: (targetId: string) => void = () => undefined
  onMessage: (message: Message) => void = () => undefined
  readonly ended: Promise<void>

  constructor(private readonly options: BrowserOptions) {
    this.#process = this.#start(['--remote-debugging-pipe', `--app=${emptyPage}`], 'pipe')
    this.ended = new Promise((resolve) => this.#process.once('exit', () => resolve()).once('error', () => resolve()))
    const [, , , input, output] = this.#process.stdio
    this.#connection = new Connection(input as Writable, output as Readable, (message) => this.#hear(message))
  }

  send(method: string, params?: object, sessionId?: string): Promise<Record<string, unknown>> {
    return this.#connection.send(method, params, sessionId)
  }

  /** Begins to tell of pages. Returns the first one, which is there already. */
  async firstPage(): Promise<string> {
    const first = this.#awaitPage(undefined)
    await this.send('Target.setDiscoverTargets', { discover: true })
    return first
  }

  /** A window without tabs and address line. Only a further start of the program can have one opened. */
  async newPage(): Promise<string> {
    if (this.options.isHeadless) {
      const made = this.#awaitPage('about:blank')
      await this.send('Target.createTarget', { url: 'about:blank', newWindow: true })
      return made
    }
    const url = `${emptyPage}${this.#known.size}`
    const made = this.#awaitPage(url)
    this.#start([`--app=${url}`], 'ignore')
    return made
  }

  async close(): Promise<void> {
    // One that hangs doesn't answer either.
    this.send('Browser.close').catch(() => undefined)
    await Promise.race([this.ended, new Promise((resolve) => setTimeout(resolve, 3000))])
    this.#process.kill('SIGKILL')
  }

  #start(args: readonly string[], pipe: 'pipe' | 'ignore'): ChildProcess {
    const { executable, profile, isHeadless, switches = [] } = this.options
    const common = [
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--no-default-browser-check',
      '--disable-sync',
      '--disable-features=Translate',
      ...(isHeadless ? ['--headless=new'] : []),
      ...switches,
      ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
    ]
    // Whoever presses Ctrl+C in the terminal means the program, which asks its pages first.
    return spawn(executable, [...common, ...args], {
      stdio: ['ignore', 'ignore', 'ignore', pipe, pipe],
      detached: true,
    })
  }

  #awaitPage(url: string | undefined): Promise<string> {
    return Promise.race([
      new Promise<string>((found) => this.#awaited.push({ url, found })),
      this.ended.then(() => {
        throw new Error(`Chromium did not open a window (${this.options.executable})`)
      }),
    ])
  }

  #hear(message: Message): void {
    if (message.method === 'Target.targetCreated') this.#meet(message.params['targetInfo'] as TargetInfo)
    this.onMessage(message)
  }

  #meet({ targetId, type, url }: TargetInfo): void {
    if (type !== 'page' || this.#known.has(targetId)) return
    this.#known.add(targetId)
    const index = this.#awaited.findIndex((one) => one.url === undefined || one.url === url)
    const [awaited] = index < 0 ? [] : this.#awaited.splice(index, 1)
    if (awaited) awaited.found(targetId)
    else this.onForeignPage(targetId)
  }
}

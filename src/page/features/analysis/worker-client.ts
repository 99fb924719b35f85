import { decode, encode, type WorkerAnswer, type WorkerMessage, workerReady } from '#protocol'

export interface WorkerClientOptions {
  create: () => Worker
  receive: (answer: WorkerAnswer) => void
}

const pauseBeforeRestart = 1000

/** A connection that broke, in the words of Firefox, Chromium and Safari. */
export const isNetworkError = (message: string) => /network|failed to fetch|load failed/i.test(message)

/**
 * The page's end of the analysis worker. The worker starts with the first message and lives as long as the page. One
 * that dies before it has said a word is replaced, once; until one listens, messages wait here.
 */
export class WorkerClient {
  #state: 'absent' | 'starting' | 'running' | 'given-up' = 'absent'
  #worker: Worker | undefined
  #wasRestarted = false
  #waiting: string[] = []

  constructor(private readonly options: WorkerClientOptions) {}

  post(message: WorkerMessage): void {
    // Another document is worth another try: the page may have been without a network.
    if (this.#state === 'given-up' && message[0] === 'analyzer/clean') this.#state = 'absent'
    if (this.#state === 'given-up') return
    const text = encode(message)
    if (this.#state === 'running') this.#worker?.postMessage(text)
    else this.#waiting.push(text)
    if (this.#state === 'absent') this.#start()
  }

  /** A new one in place of one that works. */
  reload(): void {
    this.#end('starting')
    this.#start()
  }

  #end(state: 'starting' | 'given-up'): void {
    this.#state = state
    this.#worker?.terminate()
    this.#worker = undefined
    if (state === 'given-up') this.#waiting = []
  }

  #start(): void {
    this.#state = 'starting'
    try {
      const worker = this.options.create()
      this.#worker = worker
      worker.onmessage = ({ data }: MessageEvent<string>) => {
        if (worker === this.#worker && data !== workerReady) this.#receive(decode(data) as WorkerAnswer)
      }
      worker.onerror = (event) => {
        event.preventDefault()
        // The event of a script that didn't arrive has neither message nor error.
        if (worker === this.#worker) this.#fail(event.message ?? '', event.error)
      }
    } catch (error) {
      this.#fail(error instanceof Error ? error.message : String(error), error)
    }
  }

  #receive(answer: WorkerAnswer): void {
    if (answer[0] === 'worker-started') {
      this.#state = 'running'
      for (const text of this.#waiting) this.#worker?.postMessage(text)
      this.#waiting = []
    }
    this.options.receive(answer)
  }

  #fail(message: string, error: unknown): void {
    const isEarly = this.#state !== 'running'
    if (isEarly && !this.#wasRestarted && (message === '' || isNetworkError(message))) {
      this.#wasRestarted = true
      this.#end('starting')
      setTimeout(() => this.#start(), pauseBeforeRestart)
      return
    }
    if (isEarly) this.#end('given-up')
    const name = error instanceof Error ? error.name : undefined
    this.options.receive(['worker-error', { message, name, afterRestart: isEarly && this.#wasRestarted }])
  }
}

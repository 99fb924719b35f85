import type { System } from '#page/core'
import type { SpellerAnswer, SpellerMessage } from '#protocol/speller'

/** The worker that knows how words are written. It and its dictionaries are fetched with the first text to check. */
export class Speller {
  #worker: Worker | undefined

  constructor(
    private readonly system: System,
    /** Whether a text has changed since it was sent: what is said of it then is of no use. */
    private readonly isStale: (paragraphId: string) => boolean,
  ) {}

  post(message: SpellerMessage): void {
    this.#worker ??= this.#start()
    this.#worker.postMessage(message)
  }

  #start(): Worker {
    const worker = new Worker(new URL('../../../worker/speller/worker.ts', import.meta.url), {
      type: 'module',
      name: 'speller',
    })
    worker.onmessage = ({ data }: MessageEvent<SpellerAnswer>) => this.#receive(data)
    worker.onerror = (event) => {
      event.preventDefault()
      this.#worker = undefined
      worker.terminate()
      this.system.dispatch(['spelling-unavailable', { message: event.message ?? 'The speller could not be loaded.' }])
    }
    return worker
  }

  #receive(answer: SpellerAnswer): void {
    if (answer[0] === 'spelling-results') {
      const [name, { ranges, ...counts }] = answer
      const current = Object.entries(ranges).filter(([id]) => !this.isStale(id))
      this.system.dispatch([name, { ...counts, ranges: Object.fromEntries(current) }])
    } else this.system.dispatch(answer)
  }
}

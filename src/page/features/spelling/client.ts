import { event, type System } from '#page/core'
import type { SpellerAnswer, SpellerMessage } from '#protocol/speller'
import { paragraphOf } from './state'

/** Without a network there are no dictionaries. Then the script is looked at again after this time. */
const rest = 60_000

/** The worker that knows how words are written. It and its dictionaries are fetched with the first text to check. */
export class Speller {
  #worker: Worker | undefined
  #rests = false
  #wasReported = false

  constructor(
    private readonly system: System,
    /** Whether a paragraph has changed since it was sent: what is said of it then is of no use. */
    private readonly isStale: (paragraphId: string) => boolean,
  ) {}

  post(message: SpellerMessage): void {
    if (this.#rests) return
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
      this.#giveUp(event.message ?? 'The speller could not be loaded.')
    }
    return worker
  }

  #giveUp(message: string): void {
    if (this.#rests) return
    this.#worker?.terminate()
    this.#worker = undefined
    this.#rests = true
    if (!this.#wasReported) this.system.dispatch(event('spelling-unavailable', { message }))
    this.#wasReported = true
    setTimeout(() => {
      this.#rests = false
      this.system.dispatch(event('check-spelling', {}))
    }, rest)
  }

  #receive(answer: SpellerAnswer): void {
    if (answer[0] === 'spelling-unavailable') this.#giveUp(answer[1].message)
    else if (answer[0] === 'spelling-results') {
      const [name, { ranges, ...counts }] = answer
      const current = Object.entries(ranges).filter(([place]) => !this.isStale(paragraphOf(place)))
      this.system.dispatch(event(name, { ...counts, ranges: Object.fromEntries(current) }))
    } else this.system.dispatch(event(...answer))
  }
}

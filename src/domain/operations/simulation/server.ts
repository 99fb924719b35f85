import type { Document, DocumentState } from '#domain/document/types'
import { carryOut } from '../agreement'
import { Draft } from '../path-ops'
import { transformBatches } from '../transform'
import type { Batches } from '../types'

/**
 * The server's step for a message: what it says on the document as it is now, and what its sender still has to do.
 * `since` is all that was accepted after the version that the message rests on. Throws if any of it doesn't fit; then
 * none of it counts.
 */
export function acceptOps(
  document: Document,
  since: Batches,
  message: Batches,
): { document: Document; own: Batches; others: Batches } {
  const [others, [rewritten = []]] = transformBatches(since, message)
  const draft = new Draft<DocumentState>({ document })
  const own = carryOut(draft, rewritten)
  return { document: draft.value.document!, own: own.length > 0 ? [own] : [], others }
}

/** The server of one draft. A version is the number of messages accepted before it. */
export class Server {
  readonly #log: Batches[] = []

  constructor(public document: Document) {}

  get version(): number {
    return this.#log.length
  }

  since = (version: number): Batches => this.#log.slice(version).flat()

  /** Returns what the sender still has to do. */
  take(version: number, message: Batches): Batches {
    const { document, own, others } = acceptOps(this.document, this.since(version), message)
    this.document = document
    this.#log.push(own)
    return others
  }
}

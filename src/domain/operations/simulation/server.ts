import type { Document, DocumentState } from '#domain/document/types'
import { carryOut } from '../agreement'
import { Draft } from '../path-ops'
import { transformBatches } from '../transform'
import type { Batches } from '../types'

export interface Message {
  id: string
  baseId: number
  ops: Batches
  resend?: boolean
}

/** What a client says, and what it hears. */
export type Request = { kind: 'ops'; message: Message } | { kind: 'resume'; baseId: number } | { kind: 'open' }
export type Answer =
  | { kind: 'ack'; id: string; ops: Batches; newBaseId: number; joined: boolean }
  | { kind: 'joined'; ops: Batches; baseId: number; newBaseId: number }
  | { kind: 'opened'; document: Document; baseId: number }
  | { kind: 'push'; ops: Batches; baseId: number; newBaseId: number }

/** One line between a client and the server; what was on its way is lost with it. */
export interface Line {
  up: Request[]
  down: Answer[]
  joined: boolean
}

interface Entry {
  messageId: string
  ops: Batches
}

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
  readonly log: Entry[] = []
  readonly lines = new Set<Line>()

  constructor(public document: Document) {}

  connect(): Line {
    const line: Line = { up: [], down: [], joined: false }
    this.lines.add(line)
    return line
  }

  private opsBetween(from: number, to = this.log.length): Batches {
    return this.log.slice(from, to).flatMap(({ ops }) => ops)
  }

  handle(line: Line, request: Request): void {
    const newBaseId = this.log.length
    if (request.kind === 'open') line.down.push({ kind: 'opened', document: this.document, baseId: newBaseId })
    else if (request.kind === 'resume') {
      const { baseId } = request
      line.joined = true
      line.down.push({ kind: 'joined', ops: this.opsBetween(baseId), baseId, newBaseId })
    } else this.take(line, request.message)
  }

  private take(line: Line, { id, baseId, ops, resend = false }: Message): void {
    if (resend) line.joined = true
    const known = this.log.findIndex(({ messageId }) => messageId === id)
    if (known >= 0) {
      const [others] = transformBatches(this.opsBetween(baseId, known), ops)
      const later = this.opsBetween(known + 1)
      line.down.push({ kind: 'ack', id, ops: [...others, ...later], newBaseId: this.log.length, joined: resend })
      return
    }
    const previous = this.log.length
    const { document, own, others } = acceptOps(this.document, this.opsBetween(baseId), ops)
    this.document = document
    this.log.push({ messageId: id, ops: own })
    const newBaseId = this.log.length
    for (const other of this.lines)
      if (other !== line && other.joined) other.down.push({ kind: 'push', ops: own, baseId: previous, newBaseId })
    line.down.push({ kind: 'ack', id, ops: others, newBaseId, joined: resend })
  }
}

import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Batches, transformBatches } from '#domain/operations'
import { acceptOps } from '#domain/operations/simulation/server'
import type { SocketLike } from '#page/sync'
import {
  type ClientFrame,
  decode,
  type ErrorBody,
  encode,
  type OpsAck,
  type OpsMessage,
  type ServerFrame,
  type Topic,
  type Version,
} from '#protocol'

interface Entry {
  version: Version
  previous: Version
  ops: Batches
  messageId: Id
}

class Refusal extends Error {
  constructor(readonly body: ErrorBody) {
    super(body.code)
  }
}

/** One page's connection. Frames wait on it until the test lets them through. */
export class Line implements SocketLike {
  onopen: (() => void) | null = null
  onmessage: ((event: { data: unknown }) => void) | null = null
  onclose: (() => void) | null = null
  onerror: (() => void) | null = null
  readonly up: string[] = []
  readonly down: string[] = []
  joined = false
  open = true

  constructor(private readonly server: SmallServer) {}

  send(text: string): void {
    if (this.open) this.up.push(text)
  }

  /** The page hangs up, or is gone: what it had sent may still arrive. */
  close(): void {
    this.joined = false
    this.onmessage = this.onclose = null
  }

  /** Neither side gets anything more. */
  cut(): void {
    if (!this.open) return
    this.open = this.joined = false
    this.up.length = this.down.length = 0
    this.onclose?.()
  }

  /** Lets one frame through; false when there was none. */
  deliver(direction: 'up' | 'down'): boolean {
    const frame = this[direction].shift()
    if (frame === undefined) return false
    if (direction === 'up') this.server.receive(this, decode(frame) as ClientFrame)
    else this.onmessage?.({ data: frame })
    return true
  }
}

const topicOf = (draftId: Id): Topic => ['drafts', draftId]

/** The sync of one draft as the protocol describes it, without disk, rights or people. */
export class SmallServer {
  readonly lines = new Set<Line>()
  readonly forks: unknown[] = []
  /** Why the next messages are refused. */
  refusal: ErrorBody | undefined
  /** The draft is there for nobody any more. */
  closed = false
  /** Who is signed in in the browser, as its cookie says. */
  accountId: Id | undefined = 'account'
  /** Lines stand, but nobody answers. */
  silent = false
  document: Document
  private readonly log: Entry[] = []
  private version = 1

  constructor(
    readonly draftId: Id,
    document: Document,
    private readonly records: readonly [path: string[], value: unknown][],
  ) {
    this.document = document
  }

  connect(): Line {
    const line = new Line(this)
    this.lines.add(line)
    queueMicrotask(() => line.onopen?.())
    return line
  }

  receive(line: Line, { call, command: [name, params] }: ClientFrame): void {
    if (this.silent && name !== 'hello') return
    let frame: ServerFrame
    try {
      frame = { call, answer: this.answer(line, name, params) }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      frame = { call, error: error.body }
    }
    line.down.push(encode(frame))
  }

  private answer(line: Line, name: string, params: object): object {
    if (this.closed && name !== 'hello') throw new Refusal({ code: 'not-found' })
    switch (name) {
      case 'hello':
        return { accountId: this.accountId, connectionId: `connection-${this.lines.size}` }
      case 'open-draft':
        return this.openDraft(params as { requestId: Id })
      case 'resume-topic':
        return this.join(line, (params as { baseId: Version }).baseId)
      case 'ops-message':
        return this.accept(line, params as OpsMessage)
      case 'leave-topic':
        line.joined = false
        return {}
      case 'fork-request':
        this.forks.push(params)
        return { reference: 'reference' }
      default:
        throw new Refusal({ code: 'bad-request' })
    }
  }

  private openDraft({ requestId }: { requestId: Id }) {
    const { draftId: id, version: versionId, document } = this
    const draft = { id, scriptId: 'script', versionId, document, complete: true }
    return { topic: topicOf(id), requestId, versionId, data: [[['drafts', id], draft], ...this.records] }
  }

  private after(version: Version): Entry[] {
    const known = version === 1 || this.log.some((entry) => entry.version === version)
    if (!known) throw new Refusal({ code: 'outdated' })
    return this.log.filter((entry) => entry.version > version)
  }

  private join(line: Line, baseId: Version) {
    const ops = this.after(baseId).flatMap((entry) => entry.ops)
    line.joined = true
    const joined = { baseId, newBaseId: this.version, ops, participants: [], locked: false, scriptId: 'script' }
    return { topic: topicOf(this.draftId), ...joined }
  }

  private accept(line: Line, { id, baseId, ops, resend }: OpsMessage): OpsAck {
    if (this.refusal) throw new Refusal(this.refusal)
    const later = this.after(baseId)
    if (resend) line.joined = true
    const answer = { id, topic: topicOf(this.draftId), ...(resend && { joined: true as const, participants: [] }) }
    const between = (from: Version, to = Number.POSITIVE_INFINITY) =>
      later.filter(({ version }) => version > from && version < to).flatMap((entry) => entry.ops)
    const known = this.log.find((entry) => entry.messageId === id)
    if (known) {
      const [others] = transformBatches(between(baseId, known.version), ops)
      return { ...answer, ops: [...others, ...between(known.version)], newBaseId: this.version }
    }
    const { document, own, others } = acceptOps(this.document, between(baseId), ops)
    this.document = document
    const previous = this.version++
    this.log.push({ version: this.version, previous, ops: own, messageId: id })
    this.push(line, { topic: answer.topic, ops: own, baseId: previous, newBaseId: this.version })
    return { ...answer, ops: others, newBaseId: this.version }
  }

  private push(sender: Line, params: object): void {
    const frame = encode({ push: ['remote-ops-message', params] })
    for (const line of this.lines) if (line !== sender && line.joined) line.down.push(frame)
  }
}

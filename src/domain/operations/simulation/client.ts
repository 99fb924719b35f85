/*
 * Plays one page that edits a draft, talks to a server and survives restarts through its disk. An
 * edit changes the document at once and waits in `pending`; `publish` turns what waits into the
 * one message in flight, and the server's answer makes room for the next. When the line is lost,
 * session and document are written to the disk, and from then on a message leaves only once the
 * disk holds it. That lasts until the server has confirmed everything. `state` has the waiting
 * operations and those in flight already applied, so the session and the document must be stored
 * together.
 */
import type { Document, DocumentState } from '#domain/document/types'
import { firstLineOps, followServer, takeBack } from '../agreement'
import { applyOps } from '../compile'
import { mergeOpLists } from '../squash'
import type { Batches, ParagraphOp } from '../types'
import type { Answer, Line, Message, Server } from './server'

/**
 * It is replaced as a whole and not changed in place, so a write that has begun keeps the session
 * it began with.
 */
interface Session {
  baseId: number
  pending: Batches
  inFlight?: Message
}

/** What a restart would go on from: the stored session and document, and what was typed since. */
interface StoredWork {
  session: Session
  document: Document
  appended: Batches
}

/**
 * One step back, and what others did since. `remoteOps` lets `takeBack` fit the step to the
 * document of today.
 */
interface UndoEntry {
  ops: readonly ParagraphOp[]
  remoteOps: Batches
}
type Stack = 'undo' | 'redo'

/**
 * Only the last batch can merge with the new operations; the ones before it stay as they are.
 */
const add = (batches: Batches, ops: readonly ParagraphOp[]): Batches => [
  ...batches.slice(0, -1),
  ...mergeOpLists(batches.at(-1), ops),
]

/** One page with the draft open, after the rules for operation sync; its disk outlives it. */
export class Client {
  state: DocumentState | undefined
  disk: StoredWork | undefined
  line: Line | undefined
  private session: Session = { baseId: 0, pending: [] }
  private joined = false
  /**
   * True from a finished write, or a restart from the disk, until the server has it all. Meanwhile
   * `publish` does nothing, and messages leave through `rejoin` or `hearAck`.
   */
  private unconfirmed = false
  private storedId: string | undefined
  /** The write of work in progress that is under way. */
  private write: StoredWork | undefined
  /**
   * What is typed during a write. It isn't part of the stored session, so it goes into `appended`
   * and `pending` when the write ends.
   */
  private writeBuffer: Batches = []
  private stacks: Record<Stack, readonly UndoEntry[]> = { undo: [], redo: [] }
  /**
   * Goes on counting after `kill`, so that a restarted page doesn't give an old id to a new
   * message.
   */
  private messages = 0

  constructor(
    readonly name: string,
    private readonly server: Server,
  ) {}

  get isWriting(): boolean {
    return this.write !== undefined
  }

  /** Everything typed is with the server, and nothing is on its way. */
  get isQuiet(): boolean {
    const { inFlight, pending } = this.session
    return this.joined && !inFlight && pending.length === 0 && !this.write && !this.unconfirmed
  }

  /**
   * Joins the newest step as long as nobody else's change came in between; otherwise a new step
   * begins. Anything newly typed empties the redo stack.
   */
  edit(ops: readonly ParagraphOp[]): void {
    if (ops.length === 0) return
    const top = this.stacks.undo.at(-1)
    const joins = top?.remoteOps.length === 0
    const lists = joins ? mergeOpLists(top.ops, ops) : [ops]
    const kept = joins ? this.stacks.undo.slice(0, -1) : this.stacks.undo
    this.stacks = { undo: [...kept, ...lists.map((list) => ({ ops: list, remoteOps: [] }))], redo: [] }
    this.apply(ops)
  }

  takeBack(stack: Stack): void {
    const entry = this.stacks[stack].at(-1)
    if (!entry || !this.state) return
    const { ops, since } = takeBack(this.state, entry.ops, entry.remoteOps)
    const other = stack === 'undo' ? 'redo' : 'undo'
    this.stacks[stack] = this.stacks[stack].slice(0, -1)
    // The step itself is off the stack by now, so what others did since reaches the one below it.
    // Only the top step collects such changes, and each passes them down when it goes.
    this.remember(since.flat(), [stack])
    this.stacks[other] = [...this.stacks[other], { ops, remoteOps: [] }]
    this.apply(ops)
  }

  private remember(ops: readonly ParagraphOp[], stacks: readonly Stack[] = ['undo', 'redo']): void {
    for (const stack of stacks) {
      const top = this.stacks[stack].at(-1)
      if (top && ops.length > 0)
        this.stacks[stack] = [...this.stacks[stack].slice(0, -1), { ...top, remoteOps: [...top.remoteOps, ops] }]
    }
  }

  /**
   * `keepLine` calls this again with what the first line needs, and the round ends when there is
   * nothing to add.
   */
  private apply(ops: readonly ParagraphOp[]): void {
    if (ops.length === 0) return
    this.state = applyOps(this.state!, ops)
    if (this.write) this.writeBuffer = add(this.writeBuffer, ops)
    else {
      this.session = { ...this.session, pending: add(this.session.pending, ops) }
      // The disk has to keep up with what is typed after the write, or a restart would lose it.
      if (this.unconfirmed) this.disk = { ...this.disk!, appended: [...this.disk!.appended, ops] }
    }
    this.publish()
    this.keepLine()
  }

  /** As the page does after every event. */
  private keepLine(): void {
    if (this.state) this.apply(firstLineOps(this.state))
  }

  private message(pending: Batches): Message {
    return { id: `${this.name}-${++this.messages}`, baseId: this.session.baseId, ops: pending }
  }

  private send(message: Message): void {
    this.line?.up.push({ kind: 'ops', message })
  }

  private publish(): void {
    const { inFlight, pending } = this.session
    if (!this.joined || inFlight || this.unconfirmed || this.write || pending.length === 0) return
    const message = this.message(pending)
    this.session = { ...this.session, inFlight: message, pending: [] }
    this.send(message)
  }

  /**
   * While work is unconfirmed, only the message that the disk holds may leave. After a restart the
   * page then sends the same message under the same id.
   */
  private mayLeave(id: string): boolean {
    return !this.write && (!this.unconfirmed || this.storedId === id)
  }

  connect(): void {
    this.line = this.server.connect()
    if (this.state) this.rejoin()
    else this.line.up.push({ kind: 'open' })
  }

  disconnect(): void {
    if (!this.line) return
    this.server.lines.delete(this.line)
    this.line = undefined
    this.joined = false
    this.startWrite()
  }

  /**
   * Goes on where the session stands: a message in flight is sent again, what waits becomes a
   * message that is first written to the disk, and with neither the page asks for what it missed.
   * `finishWrite` comes back here, and then the stored message may leave.
   */
  private rejoin(): void {
    if (!this.line || this.write) return
    const { inFlight, pending, baseId } = this.session
    if (inFlight) {
      if (this.mayLeave(inFlight.id)) this.send({ ...inFlight, resend: true })
      else this.startWrite()
    } else if (pending.length > 0) {
      this.session = { baseId, pending: [], inFlight: { ...this.message(pending), resend: true } }
      this.startWrite()
    } else {
      if (this.unconfirmed) this.endLocalWork()
      this.line.up.push({ kind: 'resume', baseId })
    }
  }

  private endLocalWork(): void {
    this.unconfirmed = false
    this.storedId = undefined
    this.disk = undefined
  }

  private startWrite(): void {
    if (!this.write && this.state) this.write = { session: this.session, document: this.state.document!, appended: [] }
  }

  /** The write that was started is on the disk now. */
  finishWrite(): void {
    if (!this.write) return
    this.disk = { ...this.write, appended: this.writeBuffer }
    this.session = { ...this.session, pending: [...this.session.pending, ...this.writeBuffer] }
    this.storedId = this.write.session.inFlight?.id
    this.write = undefined
    this.writeBuffer = []
    this.unconfirmed = true
    this.rejoin()
  }

  hear(answer: Answer): void {
    if (answer.kind === 'opened') {
      this.state = { document: answer.document }
      this.session = { baseId: answer.baseId, pending: [] }
      this.rejoin()
      this.keepLine()
    } else if (answer.kind === 'joined') this.hearJoined(answer)
    else if (answer.kind === 'push') this.hearPush(answer)
    else this.hearAck(answer)
  }

  private follow(accepted: Batches, newBaseId: number): void {
    const { state, ops, waiting } = followServer(this.state!, accepted, this.session.pending)
    this.state = state
    this.session = { ...this.session, baseId: newBaseId, pending: waiting }
    this.remember(ops)
    this.keepLine()
  }

  /**
   * An answer that no longer fits the session is dropped. What was typed since the page asked may
   * wait in `pending`, and it can leave only after `joined` is set.
   */
  private hearJoined({ ops, baseId, newBaseId }: Answer & { kind: 'joined' }): void {
    if (this.write || this.unconfirmed || this.session.inFlight || baseId !== this.session.baseId) return
    this.follow(ops, newBaseId)
    this.joined = true
    this.publish()
  }

  private hearPush({ ops, baseId, newBaseId }: Answer & { kind: 'push' }): void {
    const { inFlight, pending } = this.session
    if (!this.joined || inFlight || pending.length > 0 || this.write || this.unconfirmed) return
    // At base 5, a push from 5 to 6 is followed, one from 7 to 8 shows a gap and makes the page
    // ask again from 5, and one from 3 to 4 is old and ignored.
    if (baseId === this.session.baseId) this.follow(ops, newBaseId)
    else if (newBaseId > this.session.baseId) this.rejoin()
  }

  private hearAck({ id, ops, newBaseId, joined }: Answer & { kind: 'ack' }): void {
    // What is being written holds this message in flight; the rejoin after the write asks for the answer again.
    if (id !== this.session.inFlight?.id || this.write) return
    // The message still counts as in flight here, so what `keepLine` adds stays in `pending` and
    // is picked up below, instead of leaving through `publish`.
    this.follow(ops, newBaseId)
    if (joined) this.joined = true
    const { pending } = this.session
    if (pending.length === 0) {
      this.session = { baseId: newBaseId, pending: [] }
      if (this.unconfirmed) this.endLocalWork()
      return
    }
    const next = this.message(pending)
    this.session = { baseId: newBaseId, pending: [], inFlight: next }
    // With unconfirmed work the new id isn't on the disk yet, so a write comes first and `rejoin`
    // sends the message after it.
    if (this.mayLeave(next.id)) this.send(next)
    else this.startWrite()
  }

  /** The page is gone; what it had written to its disk is not. Returns what nobody else knew of. */
  kill(): Batches {
    const { inFlight, pending } = this.session
    const known = [...(inFlight?.ops ?? []), ...pending, ...this.writeBuffer]
    if (this.line) this.server.lines.delete(this.line)
    this.line = undefined
    this.write = undefined
    this.writeBuffer = []
    this.joined = false
    this.stacks = { undo: [], redo: [] }
    // A write that was under way is lost, and the disk still holds the one before it. The
    // operations in `appended` are applied to the stored document and also wait in `pending`, as
    // the server may not know them. Without a disk the page starts with nothing and has to open
    // the draft anew.
    const { disk } = this
    this.unconfirmed = disk !== undefined
    this.storedId = disk?.session.inFlight?.id
    this.state = disk && applyOps({ document: disk.document }, disk.appended.flat())
    this.session = disk
      ? { ...disk.session, pending: [...disk.session.pending, ...disk.appended] }
      : { baseId: 0, pending: [] }
    this.keepLine()
    return known
  }
}

/*
 * Keeps a writer's own state beside the server's document. Edits take effect at once and gather as
 * pending; `send` hands them over and keeps the answer, and `hear` brings that answer into the
 * state and rewrites what was done in between. Undo entries collect the operations that came after
 * them from elsewhere, which `takeBack` needs to fit them to the present state.
 */
import type { DocumentState } from '#domain/document/types'
import { firstLineOps, followServer, takeBack } from '../agreement'
import { applyOps } from '../compile'
import { mergeOpLists } from '../squash'
import type { Batches, ParagraphOp } from '../types'
import type { Server } from './server'

interface UndoEntry {
  ops: readonly ParagraphOp[]
  remoteOps: Batches
}
type Stack = 'undo' | 'redo'

/** Somebody who edits, sends that now and then, and hears later what the others did. */
export class Writer {
  state: DocumentState
  /**
   * The version that the next message rests on. It moves only in `hear`, together with the state.
   */
  #version: number
  #pending: Batches = []
  /** What has to be done for the message that was taken last, and the version after it. */
  #answer: { ops: Batches; version: number } | undefined
  #stacks: Record<Stack, readonly UndoEntry[]> = { undo: [], redo: [] }

  constructor(private readonly server: Server) {
    this.state = { document: server.document }
    this.#version = server.version
  }

  get isQuiet(): boolean {
    return !this.#answer && this.#pending.length === 0 && this.#version === this.server.version
  }

  edit(ops: readonly ParagraphOp[]): void {
    if (ops.length === 0) return
    const top = this.#stacks.undo.at(-1)
    // With an empty stack this is false, and a new entry begins. Otherwise an 'a' typed at 0 and a
    // 'b' typed at 1 of one text become a single entry that inserts 'ab'.
    const joins = top?.remoteOps.length === 0
    const lists = joins ? mergeOpLists(top.ops, ops) : [ops]
    const kept = joins ? this.#stacks.undo.slice(0, -1) : this.#stacks.undo
    this.#stacks = { undo: [...kept, ...lists.map((list) => ({ ops: list, remoteOps: [] }))], redo: [] }
    this.#apply(ops)
  }

  takeBack(stack: Stack): void {
    const entry = this.#stacks[stack].at(-1)
    if (!entry) return
    const { ops, since } = takeBack(this.state, entry.ops, entry.remoteOps)
    const other = stack === 'undo' ? 'redo' : 'undo'
    this.#stacks[stack] = this.#stacks[stack].slice(0, -1)
    // The entry is gone from its stack by now, so these operations reach the one below, which has
    // not met them yet.
    this.#remember(since.flat(), [stack])
    this.#stacks[other] = [...this.#stacks[other], { ops, remoteOps: [] }]
    this.#apply(ops)
  }

  send(): void {
    // A second message before the answer is heard would overwrite operations that the state still
    // lacks.
    if (this.#answer) return
    const ops =
      this.#pending.length > 0 ? this.server.take(this.#version, this.#pending) : this.server.since(this.#version)
    // Read after `take`, so that it counts the writer's own message: from version 2, with the
    // server at 3, it becomes 4.
    this.#answer = { ops, version: this.server.version }
    this.#pending = []
  }

  hear(): void {
    if (!this.#answer) return
    const { ops: accepted, version } = this.#answer
    const { state, ops, waiting } = followServer(this.state, accepted, this.#pending)
    this.#answer = undefined
    this.#version = version
    this.state = state
    this.#pending = waiting
    this.#remember(ops)
    this.#keepFirstLine()
  }

  #remember(ops: readonly ParagraphOp[], stacks: readonly Stack[] = ['undo', 'redo']): void {
    for (const stack of stacks) {
      // Only the top entry is told; those below get the operations when it is taken back.
      const top = this.#stacks[stack].at(-1)
      if (top && ops.length > 0)
        this.#stacks[stack] = [...this.#stacks[stack].slice(0, -1), { ...top, remoteOps: [...top.remoteOps, ops] }]
    }
  }

  #apply(ops: readonly ParagraphOp[]): void {
    if (ops.length === 0) return
    this.state = applyOps(this.state, ops)
    this.#pending = [...this.#pending.slice(0, -1), ...mergeOpLists(this.#pending.at(-1), ops)]
    // This calls back into `#apply`, and the circle ends as soon as `firstLineOps` has nothing to
    // add.
    this.#keepFirstLine()
  }

  /** No step of the writer's: what is taken back later was done before it, as if by others. */
  #keepFirstLine(): void {
    const ops = firstLineOps(this.state)
    this.#remember(ops)
    this.#apply(ops)
  }
}

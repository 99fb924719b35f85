import type { Id } from '#domain/ids'
import { type ParagraphOp, squash } from '#domain/operations'
import type { AppEvent, Topic } from '#page/core'
import type { SyncSession } from '#protocol'

declare module '#page/core' {
  interface Components {
    changesSince: ChangesSince
  }
  interface Effects {
    /** Puts behind the stored record what has changed in its document since, and where the session stands now. */
    storeStep: StoredStep
  }
}

export interface StoredStep {
  topic: Topic
  writeId: Id
  session: SyncSession
  onSuccess?: AppEvent
  onFailure: AppEvent
}

/** What has happened to the open document since the disk heard of it last, what was typed letter by letter in one piece. */
export class ChangesSince {
  #ops: ParagraphOp[] = []

  get count(): number {
    return this.#ops.length
  }

  add(ops: readonly ParagraphOp[]): void {
    for (const op of ops) {
      const last = this.#ops.pop()
      this.#ops.push(...(last ? squash(last, op).flat() : [op]))
    }
  }

  take(): readonly ParagraphOp[] {
    const ops = this.#ops
    this.#ops = []
    return ops
  }
}

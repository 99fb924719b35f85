import { mainOrder, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { blockOrder, type ParagraphOp } from '#domain/operations'
import { keyList, keyText } from '#domain/paths'
import { changesOnlyMarks } from './tracked-text'

/** What somebody did at one moment. */
export interface RecordedEdit {
  accountId: Id
  time: number
  ops: readonly ParagraphOp[]
}

/** Which paragraphs changed, and how. */
export interface ChangeSet {
  added: ReadonlySet<Id>
  removed: ReadonlySet<Id>
  /** Have another place in the script, or came into it, or left it for another part of the document. */
  moved: ReadonlySet<Id>
  contentChanged: ReadonlySet<Id>
  /** Fields beside the content. */
  changedFields: Readonly<Record<Id, ReadonlySet<string>>>
  /** Texts beside the content, where only those are known to have changed. */
  changedFieldTexts: Readonly<Record<Id, ReadonlySet<string>>>
  /** Keys of the orders beside the script's that hold other paragraphs now, or hold them otherwise. */
  changedSections: ReadonlySet<string>
}

/** What a run of edits changed, and who changed each paragraph last. */
export interface RecordedChanges extends ChangeSet {
  authors: Readonly<Record<Id, Id>>
  joints: readonly Joint[]
}

/** Two paragraphs between which text went over: one was cut off the other, or joined to it. */
export type Joint = readonly [Id, Id]

/** Takes in one operation after the other. What came and went again within the run was never there. */
class Recorder {
  readonly added = new Set<Id>()
  readonly removed = new Set<Id>()
  readonly moved = new Set<Id>()
  readonly contentChanged = new Set<Id>()
  readonly changedFields: Record<Id, Set<string>> = {}
  readonly changedFieldTexts: Record<Id, Set<string>> = {}
  readonly changedSections = new Set<string>()
  readonly authors: Record<Id, Id> = {}
  readonly joints: Joint[] = []

  private section(path: OrderPath = mainOrder): void {
    const key = keyText(path)
    if (key !== keyText(mainOrder)) this.changedSections.add(key)
  }

  private came(id: Id): void {
    if (this.removed.delete(id)) this.moved.add(id)
    else this.added.add(id)
  }

  private went(id: Id): void {
    this.contentChanged.delete(id)
    if (!this.added.delete(id)) this.removed.add(id)
  }

  private textChanged(id: Id, field = 'content'): void {
    if (this.added.has(id)) return
    if (field === 'content') this.contentChanged.add(id)
    else (this.changedFieldTexts[id] ??= new Set()).add(field)
  }

  /** The paragraphs that the operation was about. */
  take([kind, params]: ParagraphOp): readonly Id[] {
    switch (kind) {
      case 'insert-paragraphs-after':
      case 'remove-paragraphs-after': {
        const ids = params.paragraphs.map(({ id }) => id)
        if (!params.mapOnly) this.section(blockOrder(params))
        for (const id of ids)
          if (params.orderOnly) this.moved.add(id)
          else if (kind === 'insert-paragraphs-after') this.came(id)
          else this.went(id)
        return ids
      }
      case 'change-content':
        if (params.textOps.every(changesOnlyMarks)) return []
        this.textChanged(params.id, params.field)
        return [params.id]
      case 'set-fields': {
        const { id } = params
        if (id === undefined) return []
        for (const key of Object.keys(params.new)) {
          const [field] = keyList(key)
          if (field === 'content') this.textChanged(id)
          else (this.changedFields[id] ??= new Set()).add(field!)
        }
        return [id]
      }
      case 'split': {
        const { id, secondParagraph } = params
        this.section(params.parentOrder)
        this.joints.push([id, secondParagraph.id])
        this.came(secondParagraph.id)
        this.textChanged(id)
        return [id, secondParagraph.id]
      }
      case 'merge': {
        this.section(params.parentOrder)
        this.joints.push([params.target, params.secondParagraph.id])
        this.went(params.secondParagraph.id)
        if (params.joinOps.length > 0) this.textChanged(params.target)
        return [params.target, params.secondParagraph.id]
      }
      case 'paragraphs/move':
        this.section(params.fromPath)
        this.section(params.toPath)
        for (const id of params.ids) this.moved.add(id)
        return params.ids
    }
  }
}

/** What edits changed, oldest first. */
export function recordedChanges(edits: readonly Pick<RecordedEdit, 'accountId' | 'ops'>[]): RecordedChanges {
  const recorder = new Recorder()
  for (const { accountId, ops } of edits)
    for (const op of ops) for (const id of recorder.take(op)) recorder.authors[id] = accountId
  return { ...recorder }
}

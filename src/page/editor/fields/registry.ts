import { type RichText, richTextOf } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import {
  applyTextOps,
  contentDiffOps,
  insertsText,
  type ParagraphOp,
  type TextOp,
  transformTextOps,
} from '#domain/operations'
import { type AppEvent, afterPaint, event, type System } from '#page/core'
import { type EditorCommand, runEditorCommand } from './commands'
import type { SelectionRequest } from './content'
import type { FieldEditor } from './field-editor'

interface MountedField extends FieldPlace {
  editor: FieldEditor
  /** What others did to the field's text since both were last compared: it leads from the field's to the document's. */
  textOps: readonly TextOp[]
  /** The same before the document's last change. */
  textOpsBefore: readonly TextOp[]
}

export interface FieldPlace {
  paragraphId: Id
  field: string
}

declare module '#page/core' {
  interface Components {
    fields: FieldRegistry
  }
}

const fieldKey = (paragraphId: Id, field: string) => `${paragraphId} ${field}`

/**
 * The fields that are on screen as editors. It brings them commands, and keeps their text equal to the document's,
 * whoever changed that: a collaborator, undo, another feature.
 */
export class FieldRegistry {
  /**
   * The events by which letters reach the document. A busy loop may not have come to some of them when later ones are
   * needed at once: letters would change places if those went first.
   */
  readonly typedEdits: ReadonlySet<AppEvent[0]> = new Set(['change-content', 'field-edit-arrived'])
  /** Where on the screen the caret goes up and down, however short the lines between are. Any other key forgets it. */
  column: number | undefined
  /** When the writer put letters or a new line into a text the last time. */
  wroteAt = 0
  /** Others have changed more than letters since a field last came back. */
  #othersMoved = false
  readonly #fields = new Map<string, MountedField>()
  /** How many edits of a field the event loop hasn't come to yet: until then the document lags behind what was typed. */
  readonly #underWay = new Map<string, number>()
  /** The field that went last. It may be drawn anew before its edits are in the document. */
  #left: { key: string; editor: FieldEditor } | undefined
  #edits: AppEvent[] = []
  /** The place of the caret in a field that is about to be drawn. */
  #waitingFocus: { key: string; command: EditorCommand } | undefined

  constructor(private readonly system: System) {
    for (const name of ['mousedown', 'blur']) window.addEventListener(name, () => this.flush(), { capture: true })
    for (const name of ['pagehide', 'visibilitychange', 'beforeunload'])
      window.addEventListener(name, () => this.bringAll(), { capture: true })
  }

  /** Returns how to take the field out again. */
  mount(paragraphId: Id, field: string, editor: FieldEditor): () => void {
    const key = fieldKey(paragraphId, field)
    const entry: MountedField = { paragraphId, field, editor, textOps: [], textOpsBefore: [] }
    this.#fields.set(key, entry)
    if (this.#left?.key === key && this.#underWay.has(key)) {
      const { content } = this.#left.editor
      editor.apply(contentDiffOps(editor.content, content), content)
    }
    if (this.#waitingFocus?.key === key) runEditorCommand(editor, this.#waitingFocus.command)
    this.#waitingFocus = undefined
    return () => {
      if (this.#fields.get(key) === entry) this.#fields.delete(key)
      this.#left = { key, editor }
      // Drawn anew in another place or another way, the text takes the keyboard up again.
      const { anchor, head } = editor.view.state.selection
      if (editor.view.hasFocus()) this.#waitingFocus ??= { key, command: ['quill/focus', { anchor, head }] }
    }
  }

  editor(paragraphId: Id, field = 'content'): FieldEditor | undefined {
    return this.#fields.get(fieldKey(paragraphId, field))?.editor
  }

  run(paragraphId: Id, field: string, command: EditorCommand): void {
    this.flush()
    const key = fieldKey(paragraphId, field)
    const entry = this.#fields.get(key)
    try {
      if (entry) {
        this.#compare(entry)
        runEditorCommand(entry.editor, command)
      } else if (command[0] === 'quill/focus') this.#waitingFocus = { key, command }
    } catch (error) {
      this.system.dispatch(event('report-error', { kind: 'pm-loop-error', error, data: { command: command[0] } }))
    }
  }

  /** The keyboard goes back to the field that an element belongs to, if others have moved it and not the writer. */
  comeBack(element: Element): void {
    if (!this.#othersMoved) return
    this.#othersMoved = false
    for (const { editor } of this.#fields.values()) if (editor.view.dom === element) editor.focus()
  }

  /** The caret goes where its text is now, and the keyboard with it if that was there. */
  carry(from: FieldPlace, to: FieldPlace, selection: SelectionRequest): void {
    const hasKeyboard = this.editor(from.paragraphId, from.field)?.view.hasFocus() === true
    const command: EditorCommand = [hasKeyboard ? 'quill/focus' : 'quill/set-selection', selection]
    if (this.editor(to.paragraphId, to.field)) this.run(to.paragraphId, to.field, command)
    else this.#waitingFocus = { key: fieldKey(to.paragraphId, to.field), command }
  }

  /**
   * An edit of a field that the document has to get. What only changes letters is painted first and goes on its way right
   * after; until the loop has come to it, the document lags behind.
   */
  queue(paragraphId: Id, field: string, edit: AppEvent, atOnce: boolean): void {
    const key = fieldKey(paragraphId, field)
    this.#underWay.set(key, (this.#underWay.get(key) ?? 0) + 1)
    this.#edits.push(edit, event('field-edit-arrived', { paragraphId, field }))
    if (atOnce) this.flush()
    else if (this.#edits.length === 2) afterPaint(() => this.flush())
  }

  /** Whatever follows an edit must find it in the document. */
  flush(): void {
    const edits = this.#edits
    this.#edits = []
    for (const edit of edits) this.system.dispatch(edit)
  }

  /** Where a field or the whole page may not come back, also what is only half composed counts as written. */
  bringAll(): void {
    for (const { editor } of this.#fields.values()) editor.settle()
    this.flush()
  }

  editArrived(paragraphId: Id, field: string): void {
    const key = fieldKey(paragraphId, field)
    const left = (this.#underWay.get(key) ?? 0) - 1
    if (left > 0) this.#underWay.set(key, left)
    else this.#underWay.delete(key)
  }

  /** The document's last change came from this field, which has it already: what others did now follows it there. */
  editTaken(paragraphId: Id, field: string, textOps: readonly TextOp[]): void {
    const entry = this.#fields.get(fieldKey(paragraphId, field))
    if (entry) entry.textOps = following(textOps, entry.textOpsBefore)
  }

  documentChanged(ops: readonly ParagraphOp[]): void {
    if (ops.some(([kind, { remote }]) => remote && kind !== 'change-content')) this.#othersMoved = true
    const isTyped = (op: ParagraphOp) => !op[1].remote && !op[1].repair && (op[0] === 'split' || insertsText(op))
    if (ops.some(isTyped)) this.wroteAt = Date.now()
    for (const entry of this.#fields.values()) entry.textOpsBefore = entry.textOps
    const note = (id: Id, textOps: readonly TextOp[], field = 'content') => {
      const entry = this.#fields.get(fieldKey(id, field))
      if (entry) entry.textOps = [...entry.textOps, ...textOps]
    }
    for (const [kind, params] of ops) {
      if (kind === 'change-content') note(params.id, params.textOps, params.field)
      else if (kind === 'merge') note(params.target, params.joinOps)
      else if (kind === 'split') note(params.id, params.cutOps)
    }
  }

  /** Brings every field up to the document. */
  compare(): void {
    const isOpen = this.system.db.document !== undefined
    for (const entry of this.#fields.values()) {
      if (isOpen) this.#compare(entry)
      // The document has been left, and the field stands until the page draws again: it must take no more letters.
      else if (entry.editor.view.hasFocus()) entry.editor.view.dom.blur()
    }
  }

  #isAhead({ paragraphId, field, editor }: MountedField): boolean {
    return this.#underWay.has(fieldKey(paragraphId, field)) || editor.isComposing
  }

  /** A field that the writer is just typing in waits for its own edits, and for what is being composed there. */
  #compare(entry: MountedField): void {
    if (this.#isAhead(entry)) return
    const paragraph = this.system.db.document?.paragraphs[entry.paragraphId]
    const content = paragraph && richTextOf(paragraph, entry.field)
    const { editor, textOps } = entry
    if (content && content !== editor.content) editor.catchUp()
    if (this.#isAhead(entry)) return
    if (textOps.length > 0) entry.textOps = []
    if (!content || content === editor.content) return
    if (equal(content, editor.content)) editor.content = content
    else editor.apply(leadTo(content, editor.content, textOps) ?? contentDiffOps(editor.content, content), content)
  }
}

/** What others did, as it is done on top of the writer's own edit. The document puts that behind theirs, too. */
function following(own: readonly TextOp[], theirs: readonly TextOp[]): readonly TextOp[] {
  try {
    return transformTextOps(own, theirs)[1]
  } catch {
    return []
  }
}

/** The very operations that were made, if they lead from one text to the other. They say best where carets belong. */
function leadTo(to: RichText, from: RichText, textOps: readonly TextOp[]): readonly TextOp[] | undefined {
  try {
    return textOps.length > 0 && equal(applyTextOps(from, textOps), to) ? textOps : undefined
  } catch {
    return undefined
  }
}

import type { Node } from 'prosemirror-model'
import { EditorState, type Plugin, TextSelection, type Transaction } from 'prosemirror-state'
import { EditorView } from 'prosemirror-view'
import type { Attributes, Edition, RichText } from '#domain/document'
import { applyTextOps, contentDiffOps, isInsert, type TextOp } from '#domain/operations'
import { bringClear } from '../caret/covered'
import { deletePastBreak } from '../keys/delete-past-break'
import { type KeyHandler, keydownPlugin } from '../keys/key-plugins'
import { unnamedKeys } from '../keys/unnamed-keys'
import { applyTextOpsTo, fromOutside } from './apply-text-ops'
import { attributesOfNode, contentToDoc, docToContent, type SelectionRequest, selectionRange } from './content'
import { decorationsKey, decorationsPlugin, isDrawn, leaveWordsAlone, type TextDecoration } from './decorations-plugin'
import { rememberDeleted, type TypingRules, typingRules } from './input-rules'
import { type FieldLayout, fieldLayout, layOutAgain, layoutPlugin, type PageGap } from './layout-plugin'
import { type DocKind, fieldSchema } from './schema'
import { stepToTextOps } from './steps'

export interface FieldSelection {
  offset: number
  length: number
  marks: Attributes
  /** It went along with what others wrote before it. */
  isCarried?: boolean
}

export interface FieldChange {
  textOps: readonly TextOp[]
  before: RichText
  content: RichText
  selection: FieldSelection
  /** The text takes another number of lines than before. */
  linesChanged: boolean
}

/** The editor reads what was composed a moment after the browser says that it is done. */
const composedTextArrives = 40

/** What the field asks of its surroundings. The functions are read anew each time, so they may change. */
export interface FieldOptions extends TypingRules {
  field: string
  docKind: DocKind
  edition: Edition
  content: RichText
  readOnly?: boolean
  multiLine?: boolean
  spellcheck?: boolean
  label?: string
  /** The entry on show in a list that belongs to the text, by its id: the keyboard stays in the field. */
  activeOption?: string
  /** Marks that say whose letters are typed here. They change nothing in how these look. */
  signature?: () => Attributes | undefined
  layout?: (content: RichText) => FieldLayout
  gapHeight?: (pageBreak: PageGap['pageBreak']) => string
  onGaps?: (gaps: readonly PageGap[]) => void
  onChange: (change: FieldChange) => void
  onSelect?: (selection: FieldSelection) => void
  onKey?: KeyHandler
  onPaste?: (view: EditorView, event: ClipboardEvent) => boolean
  onError?: (error: unknown) => void
  /** An edit could not be told to anybody. The field is as before; `text` is what it said with the edit. */
  onLost?: (error: unknown, text: string) => void
  plugins?: (editor: FieldEditor) => readonly Plugin[]
}

/**
 * One rich-text field. Its edits leave as text operations, once; operations made elsewhere come in and never leave
 * again. `content` is what the rest of the application knows of the text after all edits that have left.
 */
export class FieldEditor {
  readonly view: EditorView
  content: RichText
  options: FieldOptions
  /** The caret was asked to the end, and the writer hasn't moved it or typed since. */
  #waitsAtEnd = false
  readonly #waitingToDraw = new Map<string, () => void>()
  /** Composed text stands in the field that hasn't left it yet. */
  #holdsBack = false
  /** A press chooses what is selected right now. */
  #isPointing = false
  #rules: Plugin | undefined

  constructor(element: HTMLElement, options: FieldOptions) {
    this.options = options
    this.content = options.content
    this.view = new EditorView(
      { mount: element },
      {
        state: this.#newState(options.content),
        dispatchTransaction: (tr) => this.#dispatch(tr),
        editable: () => !this.options.readOnly,
        attributes: () => ({
          class: 'field-text',
          dir: 'auto',
          role: 'textbox',
          'aria-multiline': 'true',
          ...(this.options.label && { 'aria-label': this.options.label }),
          ...(this.options.activeOption && { 'aria-activedescendant': this.options.activeOption }),
          spellcheck: String(this.options.spellcheck ?? true),
        }),
        handlePaste: (view, event) => this.options.onPaste?.(view, event) ?? false,
        handleDOMEvents: {
          keydown: () => {
            // prosemirror-view 1.44 takes a caret that jumps to the front right after the focus for a mistake of the
            // browser, and puts it back: the next letter stood where the press had been.
            this.#internals.input.lastFocus = 0
            this.catchUp()
          },
          compositionstart: () => this.#startsComposing(),
          // Where several paragraphs were selected it begins in another field than it goes on in.
          compositionupdate: () => this.#startsComposing(),
          compositionend: ({ dom }) => {
            delete dom.dataset['composing']
            setTimeout(() => {
              this.settle()
              this.#drawWaiting()
            }, composedTextArrives)
          },
        },
        // Bars float over the lower edge, and a writer wants to see what comes before and after.
        scrollThreshold: { top: 24, left: 0, right: 0, bottom: 88 },
        scrollMargin: { top: 104, left: 16, right: 16, bottom: 144 },
        // prosemirror-view 1.44 does so after each press, too: the second of two quick ones met another paragraph.
        handleScrollToSelection: (view) =>
          this.#isPointing || bringClear(view.dom, () => view.coordsAtPos(view.state.selection.head).top),
      },
    )
  }

  update(options: Partial<FieldOptions>): void {
    this.catchUp()
    const { dom } = this.view
    const becomesEditable = this.options.readOnly === true && options.readOnly === false
    const { capitalize, smartQuotes } = this.options
    this.options = { ...this.options, ...options }
    if (this.options.capitalize !== capitalize || this.options.smartQuotes !== smartQuotes)
      this.#draw('rules', () => this.#changeRules())
    // The editor asks whether it may be edited only when it draws.
    this.#draw('options', () => this.view.updateState(this.view.state))
    // Whoever had the caret here before they could write goes on without a press, unless they are somewhere else.
    if (
      becomesEditable &&
      document.activeElement?.matches('body, #page-container') &&
      dom.contains(getSelection()?.anchorNode ?? null)
    )
      this.view.focus()
  }

  get selection(): FieldSelection {
    return selectionOf(this.view.state)
  }

  get layout(): FieldLayout | undefined {
    return fieldLayout(this.view.state)
  }

  /**
   * Text is on its way to becoming another, as input methods, dead keys and phones write it. Nobody else needs to see
   * what it goes through, undo doesn't lead back there, and a change of the text around it would break it off.
   */
  get isComposing(): boolean {
    return this.view.composing || this.#holdsBack
  }

  /** Lets go what was held back while it was composed. */
  settle(): void {
    if (this.view.isDestroyed || !this.isComposing) return
    if (this.#holdsBack) this.#send(() => this.#difference(), true)
    else this.#report()
  }

  /**
   * The browser tells a moment later where a press or a step by a word has put the caret. Whatever draws in between
   * would put it back, and the next key would count in the old place.
   */
  catchUp(): void {
    if (!this.view.composing) this.#observer.forceFlush(true)
  }

  get #internals() {
    return this.view as unknown as Internals
  }

  get #observer() {
    return this.#internals.domObserver
  }

  /** Edits made elsewhere, on top of what left this field before. */
  apply(textOps: readonly TextOp[], content = applyTextOps(this.content, textOps)): void {
    const waitsAtEnd = this.#waitsAtEnd
    const tr = applyTextOpsTo(this.view.state.tr, textOps)
    // A text that has just been opened may still get its last words: the writer goes on behind them.
    this.view.dispatch(waitsAtEnd ? tr.setSelection(TextSelection.atEnd(tr.doc)) : tr)
    this.content = content
    this.#waitsAtEnd = waitsAtEnd
  }

  #startsComposing(): void {
    if (this.view.composing) return
    this.view.dom.dataset['composing'] = ''
    this.catchUp()
    // These marks go with the first letter, and drawing the word anew would break the composing off.
    const unmarked = leaveWordsAlone(this.view.state)
    if (unmarked) this.view.dispatch(unmarked)
  }

  /** Starts again from a content, without a trace in the document. */
  reset(content: RichText): void {
    const { from, to } = this.view.state.selection
    this.content = content
    const state = this.#newState(content)
    const end = state.doc.content.size
    this.view.updateState(
      state.apply(state.tr.setSelection(TextSelection.create(state.doc, Math.min(from, end), Math.min(to, end)))),
    )
  }

  select(request: SelectionRequest): void {
    const { state } = this.view
    const [anchor, head] = selectionRange(state.doc, request)
    this.view.dispatch(state.tr.setSelection(TextSelection.create(state.doc, anchor, head)))
    this.#waitsAtEnd = 'offset' in request && request.offset === 'end'
  }

  focus(request?: SelectionRequest): void {
    // A text that may only be read never has the keyboard itself: the page around it has, or at least no button or field
    // elsewhere. It shows what is selected once the selection is in it.
    if (this.options.readOnly) {
      const { activeElement } = document
      const page = this.view.dom.closest<HTMLElement>('#page-container[tabindex]')
      if (page) page.focus({ preventScroll: true })
      else if (activeElement instanceof HTMLElement && !activeElement.contains(this.view.dom)) activeElement.blur()
      getSelection()?.collapse(this.view.dom, 0)
    }
    if (request) this.select(request)
    this.view.focus()
  }

  /** The text is the same, but its lines may have moved: another width, another place on the page. */
  layOut(): void {
    if (this.options.layout)
      this.#draw('lines', () => this.view.dispatch(this.view.state.tr.setMeta(layOutAgain, true)))
  }

  decorate(decorations: readonly TextDecoration[]): void {
    this.#draw('decorations', () => {
      const { state } = this.view
      if (!isDrawn(state, decorations)) this.view.dispatch(state.tr.setMeta(decorationsKey, decorations))
    })
  }

  /** The text around what is being composed isn't drawn anew: the rest of it would go elsewhere. */
  #draw(what: string, draw: () => void): void {
    if (this.view.composing) {
      this.#waitingToDraw.set(what, draw)
      return
    }
    this.#waitingToDraw.delete(what)
    this.catchUp()
    draw()
  }

  #drawWaiting(): void {
    if (this.view.isDestroyed || this.view.composing) return
    for (const [what, draw] of [...this.#waitingToDraw]) this.#draw(what, draw)
  }

  /** Whoever presses elsewhere right after composing a word has written it. */
  destroy(): void {
    this.settle()
    this.view.destroy()
  }

  #newState(content: RichText): EditorState {
    const { field, docKind, edition, multiLine, layout } = this.options
    const schema = fieldSchema(field, docKind, edition, multiLine)
    const layOut = (doc: Node) => this.options.layout!(docToContent(doc))
    return EditorState.create({
      doc: contentToDoc(schema, content),
      plugins: [
        keydownPlugin({
          readOnly: () => this.options.readOnly === true,
          // The editor asks only when nothing is being composed, so what was composed is complete.
          onKey: (...key) => {
            this.settle()
            return this.options.onKey?.(...key) ?? 'key-pass'
          },
        }),
        unnamedKeys(() => this.catchUp()),
        decorationsPlugin(),
        ...(this.options.plugins?.(this) ?? []),
        rememberDeleted,
        (this.#rules = typingRules(schema, this.options)),
        ...(layout
          ? [
              deletePastBreak(),
              layoutPlugin({
                layout: layOut,
                waits: (state) => this.#composesMarked(state),
                gapHeight: (pageBreak) => this.options.gapHeight?.(pageBreak) ?? '0',
                onGaps: (gaps) => this.options.onGaps?.(gaps),
              }),
            ]
          : []),
      ],
    })
  }

  #changeRules(): void {
    const { state } = this.view
    const before = this.#rules
    const rules = (this.#rules = typingRules(state.schema, this.options))
    this.view.updateState(
      state.reconfigure({ plugins: state.plugins.map((plugin) => (plugin === before ? rules : plugin)) }),
    )
  }

  #dispatch(tr: Transaction): void {
    if (this.view.isDestroyed) return
    const { selection } = this.view.state
    const lineCount = this.layout?.lines.length
    if (tr.docChanged || tr.selectionSet) this.#waitsAtEnd = false
    if (this.view.composing) this.#findComposed()
    this.#isPointing = tr.getMeta('pointer') === true
    this.view.updateState(this.view.state.apply(tr))
    this.#isPointing = false
    const isEdit = tr.docChanged && !tr.getMeta(fromOutside)
    if (this.view.composing) {
      this.#holdsBack ||= isEdit
      if (this.#composesMarked(this.view.state)) this.layOut()
      return
    }
    if (isEdit)
      this.#send(
        () => (this.#holdsBack ? this.#difference() : this.#textOps(tr)),
        this.layout?.lines.length !== lineCount,
      )
    else if (!this.view.state.selection.eq(selection) || tr.storedMarksSet)
      this.#report(tr.getMeta(fromOutside) === true)
  }

  /**
   * The editor leaves the text alone in which something changed last. Chromium 156 may cut composed letters off from
   * the rest of a word after it has written them, and then it is that rest: the first letter stayed before the word.
   */
  #findComposed(): void {
    const { focusNode, focusOffset = 0 } = getSelection() ?? {}
    if (focusNode instanceof Text && focusOffset > 0) this.#observer.lastChangedTextNode = focusNode
  }

  /** Around letters with marks the editor draws more than the lines that change, and that would break composing off. */
  #composesMarked({ selection }: EditorState): boolean {
    return (this.view as EditorView | undefined)?.composing === true && selection.$from.marks().length > 0
  }

  #report(isCarried = false): void {
    try {
      this.options.onSelect?.({ ...this.selection, ...(isCarried && { isCarried }) })
    } catch (error) {
      this.options.onError?.(error)
    }
  }

  /** Text that only stands in the field would be gone with the next load, so it doesn't stay there unnoticed. */
  #send(edits: () => Edits, linesChanged: boolean): void {
    const before = this.content
    try {
      const [textOps, content] = edits()
      this.#holdsBack = false
      this.content = content
      if (textOps.length > 0)
        this.options.onChange({ textOps, before, content, selection: this.selection, linesChanged })
    } catch (error) {
      const { doc, selection } = this.view.state
      this.#holdsBack = false
      this.reset(before)
      this.select({ offset: Math.max(0, selection.to - doc.content.size + before.text.length) })
      this.options.onLost?.(error, doc.textBetween(0, doc.content.size))
    }
  }

  /** What the field doesn't draw, it doesn't take away either. */
  #difference(): Edits {
    const { doc, schema } = this.view.state
    const textOps = contentDiffOps(this.content, docToContent(doc)).flatMap((op): TextOp[] => {
      if (!('retain' in op)) return [op]
      const drawn = Object.entries(op.attrs).filter(([mark]) => mark in schema.marks || mark in schema.nodes)
      return drawn.length > 0 ? [{ ...op, attrs: Object.fromEntries(drawn) }] : []
    })
    const signed = this.#signed(textOps)
    return [signed, applyTextOps(this.content, signed)]
  }

  #signed(textOps: readonly TextOp[]): readonly TextOp[] {
    const signature = this.options.signature?.()
    if (!signature) return textOps
    return textOps.map((op) => (isInsert(op) ? { ...op, attrs: { ...op.attrs, ...signature } } : op))
  }

  /** Edits that have no words of their own leave as the difference that they made: what is on screen is kept. */
  #textOps(tr: Transaction): Edits {
    try {
      let content = this.content
      const textOps = tr.steps.flatMap((step) => {
        const ops = this.#signed(stepToTextOps(content, step))
        content = applyTextOps(content, ops)
        return ops
      })
      if (content.text === tr.doc.textBetween(0, tr.doc.content.size)) return [textOps, content]
    } catch (error) {
      this.options.onError?.(error)
    }
    return this.#difference()
  }
}

/** What the editor has for this, and its types don't. */
interface Internals {
  input: { lastFocus: number }
  domObserver: {
    /** Also what it would read only in a moment, as after a deletion on Android. */
    forceFlush(always: true): void
    lastChangedTextNode: Text | null
  }
}

/** Operations, and the text that they lead to. */
type Edits = readonly [textOps: readonly TextOp[], content: RichText]

function selectionOf({ selection, storedMarks, doc }: EditorState): FieldSelection {
  const { from, to, $from } = selection
  const marks = storedMarks ?? (selection.empty ? $from.marks() : undefined)
  const first = doc.nodeAt(from)
  return {
    offset: from,
    length: to - from,
    marks: marks
      ? Object.fromEntries(marks.map((mark) => [mark.type.name, mark.attrs['value']]))
      : first
        ? attributesOfNode(first)
        : {},
  }
}

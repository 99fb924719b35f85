import type { MarkType } from 'prosemirror-model'
import { TextSelection, type Transaction } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import { inlineNode, type SelectionRequest, selectionRange } from './content'
import type { FieldEditor } from './field-editor'
import type { MarkKey, ObjectKey } from './marks'

interface ObjectPlace {
  offset: number
  target: string
  /** So many letters behind the sign were typed to find it. It takes their place, with a blank behind it. */
  typed?: number
}

/**
 * How the rest of the page acts on one field: command → parameters. `quill/` and `pm/` only belong to the names: one and the
 * same editor carries all of them out.
 */
export interface EditorCommands {
  /** The keyboard goes to the field; without a place the caret stays where it was. */
  'quill/focus': SelectionRequest & { scroll?: boolean }
  'quill/blur': object
  'quill/set-selection': SelectionRequest
  /** Takes each mark away where any of the text has it, else lays it on. */
  'quill/toggle-formats': { formats: readonly MarkKey[]; at?: SelectionRequest }
  /** Lays one mark on; without a value it is taken away. */
  'quill/format': { format: MarkKey; value?: string | true; at?: SelectionRequest }
  'quill/replace-text': { text: string; at: SelectionRequest }
  'pm/insert-mention': ObjectPlace
  'pm/insert-tag': ObjectPlace
  'pm/insert-container-ref': ObjectPlace
  'quill/scroll-to-cursor': object
}

export type EditorCommand = {
  [K in keyof EditorCommands]: readonly [name: K, params: EditorCommands[K]]
}[keyof EditorCommands]

const isRequest = (request: SelectionRequest) =>
  'anchor' in request || request.offset !== undefined || request.length !== undefined

/** Does something to a span and leaves the selection as it was; without a span, to what is selected. */
function format(
  editor: FieldEditor,
  at: SelectionRequest | undefined,
  change: (tr: Transaction, from: number, to: number) => void,
) {
  const { state } = editor.view
  const { from, to } = state.selection
  const [start, end] = at ? selectionRange(state.doc, at) : [from, to]
  const tr = state.tr
  change(tr, start, end)
  editor.view.dispatch(tr)
  if (!at) editor.view.focus()
}

/** On what is selected, without the blanks around it, or on what is typed next. */
function toggleMark({ state, dispatch }: EditorView, type: MarkType): void {
  const { from, to, empty, $from } = state.selection
  const { tr } = state
  if (empty) {
    if (type.isInSet(state.storedMarks ?? $from.marks())) tr.removeStoredMark(type)
    else tr.addStoredMark(type.create())
  } else if (state.doc.rangeHasMark(from, to, type)) tr.removeMark(from, to, type)
  else {
    const text = state.doc.textBetween(from, to, null, '*')
    const blanks = text.trim() ? text.length - text.trimStart().length : 0
    tr.addMark(from + blanks, from + (text.trimEnd().length || text.length), type.create())
  }
  dispatch(tr.scrollIntoView())
}

/** The object takes the place of the character at the offset, if that is the one that opened the picker. */
function insertObject(editor: FieldEditor, key: ObjectKey, trigger: string, { offset, target, typed }: ObjectPlace) {
  const { state } = editor.view
  const [from] = selectionRange(state.doc, { offset })
  const end = Math.min(from + trigger.length, state.doc.content.size)
  const to = state.doc.textBetween(from, end) === trigger ? end + (typed ?? 0) : from
  const object = inlineNode(state.schema, '*', { [key]: target })
  const nodes = typed === undefined ? [object] : [object, state.schema.text(' ')]
  const tr = state.tr.replaceWith(from, to, nodes)
  editor.view.dispatch(tr.setSelection(TextSelection.create(tr.doc, from + nodes.length)))
}

const performers: { [K in keyof EditorCommands]: (editor: FieldEditor, params: EditorCommands[K]) => void } = {
  'quill/focus': (editor, { scroll, ...request }) => {
    editor.focus(isRequest(request) ? request : undefined)
    if (scroll) editor.view.dispatch(editor.view.state.tr.scrollIntoView())
  },
  'quill/blur': (editor) => editor.view.dom.blur(),
  'quill/set-selection': (editor, request) => editor.select(request),
  'quill/toggle-formats': (editor, { formats, at }) => {
    const { view } = editor
    const before = view.state.selection
    if (at) editor.select(at)
    for (const name of formats) {
      const type = view.state.schema.marks[name]
      if (type) toggleMark(view, type)
    }
    if (at) editor.select({ anchor: before.anchor, head: before.head })
    else view.focus()
  },
  'quill/format': (editor, { format: name, value, at }) => {
    const type = editor.view.state.schema.marks[name]
    if (!type) return
    format(editor, at, (tr, from, to) => {
      if (from === to) {
        if (value) tr.addStoredMark(type.create({ value }))
        else tr.removeStoredMark(type)
      } else if (value) tr.addMark(from, to, type.create({ value }))
      else tr.removeMark(from, to, type)
    })
  },
  'quill/replace-text': (editor, { text, at }) => {
    const { state, dispatch } = editor.view
    const [from, to] = selectionRange(state.doc, at)
    dispatch(state.tr.insertText(text, from, to))
  },
  'pm/insert-mention': (editor, place) => insertObject(editor, 'mention', '@', place),
  'pm/insert-tag': (editor, place) => insertObject(editor, 'tag', '#', place),
  'pm/insert-container-ref': (editor, place) => insertObject(editor, 'container-ref', '/', place),
  'quill/scroll-to-cursor': ({ view }) => view.dispatch(view.state.tr.scrollIntoView()),
}

export function runEditorCommand<K extends keyof EditorCommands>(
  editor: FieldEditor,
  [name, params]: readonly [K, EditorCommands[K]],
): void {
  performers[name](editor, params)
}

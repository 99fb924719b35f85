import { runEditorCommand } from '../fields/commands'
import type { FieldEditor } from '../fields/field-editor'
import type { MarkKey, ObjectKey } from '../fields/marks'
import type { KeyAnswer } from './key-plugins'

/** Keys of a text away from the sheet. True: the key is used up, else it does what it does in any such text. */
export type TextKeys = (name: string, text: Pick<FieldEditor, 'content' | 'selection'>) => boolean

const marks: Readonly<Record<string, MarkKey>> = {
  'Mod-B': 'b',
  'Mod-I': 'i',
  'Mod-U': 'u',
  'Mod-S-X': 's',
  'Mod-S-U': 'upper-case',
}

/** Left to the page, a mark would go to the script's own selection, which the writer has left. */
export function textKey(name: string, editor: FieldEditor, keys?: TextKeys): KeyAnswer {
  if (keys?.(name, editor)) return 'key-handled'
  const mark = marks[name]
  const { state, dispatch } = editor.view
  if (mark) runEditorCommand(editor, ['quill/toggle-formats', { formats: [mark] }])
  else if (name === 'Enter' || name === 'S-Enter') dispatch(state.tr.insertText('\n').scrollIntoView())
  else return 'key-not-handled'
  return 'key-handled'
}

const triggers: Readonly<Record<string, ObjectKey>> = {
  '@': 'mention',
  '#': 'tag',
  '/': 'container-ref',
  // Many keyboards have the slash above a digit.
  'S-/': 'container-ref',
}

export interface RichInputActions {
  submit: () => void
  cancel: () => void
  /** Enter sends the text, and Shift and Enter begin a line: as in a chat. */
  enterSubmits?: boolean
  /** Offers what can stand in the text. The sign that asked for it will be at the offset; what is picked replaces it. */
  openPicker?: (object: ObjectKey, offset: number) => void
}

/** The keys of a text that is written and then sent: a comment, a reply. */
export const richInputKeys =
  ({ submit, cancel, enterSubmits = false, openPicker }: RichInputActions): TextKeys =>
  (name, { content, selection: { offset } }) => {
    const object = triggers[name]
    // Within a word a slash means "or".
    if (object && (object !== 'container-ref' || /(^|\s)$/.test(content.text.slice(0, offset))))
      openPicker?.(object, offset)
    const sends = name === 'Mod-Enter' || (name === 'Enter' && enterSubmits)
    const leaves = name === 'Escape' || (name === 'S-Enter' && !enterSubmits)
    if (sends) submit()
    if (leaves) cancel()
    return sends || leaves
  }

/*
 * Keeps an editor in step with a text that its parent owns: each edit goes out through onChange,
 * and the parent hands the text back as value. The FieldEditor is made once, on mount, so later
 * values and readOnly reach it through effects of their own. Two records join the sides: a history
 * of the edits, for undo and redo, and a list of texts sent out but not yet returned, which tells
 * an echo from a change made elsewhere.
 */
import { type RefObject, useLayoutEffect, useRef } from 'react'
import { emptyRichText, type RichText } from '#domain/document'
import { equal } from '#domain/equal'
import { contentDiffOps, endOfTextOps } from '#domain/operations'
import { event, view } from '#page/core'
import { cn } from '#page/kit'
import { dragOverText } from '../caret/pointer'
import { pasteIntoText } from '../clipboard/paste'
import { FieldEditor } from '../fields/field-editor'
import { InputHistory } from '../fields/input-history'
import type { DocKind } from '../fields/schema'
import type { KeyAnswer } from '../keys/key-plugins'
import { type TextKeys, textKey } from '../keys/rich-input-keys'

export interface RichInputProps {
  /** Of the element that takes the keyboard. */
  id?: string
  value: RichText | undefined
  onChange: (value: RichText) => void
  keys?: TextKeys
  placeholder?: string
  readOnly?: boolean
  docKind?: DocKind
  label?: string
  autoFocus?: boolean
  /** For who puts something into the text. */
  editor?: RefObject<FieldEditor | undefined>
  className?: string
}

/** One rich text outside the document: a comment, a title in a dialog. Undo is its own. */
export const RichInput = view<RichInputProps>('editor/rich-input', (props, { appId, dispatch }) => {
  const { value = emptyRichText, placeholder, readOnly = false, className } = props
  const element = useRef<HTMLDivElement>(null)
  const ownEditor = useRef<FieldEditor>(undefined)
  const editor = props.editor ?? ownEditor
  const latest = useRef(props)
  // Set on each render because the editor's callbacks are created only once: through this ref they
  // reach the newest onChange and keys, not those of the first render.
  latest.current = props
  /** What was typed and has yet to come back as the value: on a busy page newer letters stand behind it by then. */
  const underWay = useRef<readonly RichText[]>([])

  useLayoutEffect(() => {
    const history = new InputHistory()
    const tell = (text: RichText) => {
      underWay.current = [...underWay.current, text]
      latest.current.onChange(text)
    }
    const onKey = (name: string): KeyAnswer => {
      const field = editor.current
      if (!field) return 'key-not-handled'
      if (name !== 'Mod-Z' && name !== 'Mod-Y' && name !== 'Mod-S-Z') return textKey(name, field, latest.current.keys)
      // Mod-Z steps back, the other two forward. The key counts as handled even when the history
      // has no step to give.
      const text = history.step(field.content, name === 'Mod-Z')
      if (text) {
        // Only the difference is applied, and the caret goes to the end of it, beside what has
        // just changed.
        const textOps = contentDiffOps(field.content, text)
        field.apply(textOps, text)
        field.select({ offset: endOfTextOps(textOps) })
        tell(text)
      }
      return 'key-handled'
    }
    const text = element.current!
    text.addEventListener('mousedown', () => dragOverText(text))
    const created = new FieldEditor(text, {
      field: 'content',
      docKind: latest.current.docKind ?? 'input',
      edition: appId,
      content: value,
      multiLine: true,
      readOnly,
      label: latest.current.label ?? placeholder,
      onChange: ({ before, textOps, content }) => {
        history.changed(before, textOps)
        tell(content)
      },
      onKey,
      onPaste: (view, event) => pasteIntoText(view, event),
      onError: (error) => dispatch(event('report-error', { kind: 'PM-on-text-change--richtext-input', error })),
      onLost: (error, text) =>
        dispatch(event('field-edit-lost', { kind: 'PM-on-text-change--richtext-input', error, text })),
    })
    editor.current = created
    if (latest.current.autoFocus) created.focus({ offset: 'end' })
    return () => created.destroy()
  }, [])
  useLayoutEffect(() => {
    const field = editor.current
    // Say a, ab and abc were sent and ab comes back: a and ab are dropped, abc is still awaited. A
    // value that isn't in the list came from elsewhere, so nothing is awaited any more.
    const place = underWay.current.findIndex((text) => equal(text, value))
    underWay.current = place < 0 ? [] : underWay.current.slice(place + 1)
    // While texts are awaited the field is ahead of the value, and applying it would take back
    // newer letters.
    if (field && underWay.current.length === 0 && !equal(field.content, value))
      field.apply(contentDiffOps(field.content, value), value)
  }, [value])
  useLayoutEffect(() => editor.current?.update({ readOnly }), [readOnly])

  return (
    <div className={cn('rich-input', className)}>
      <div id={props.id} ref={element} />
      {value.text === '' && placeholder && <span className="line-hint no-sel">{placeholder}</span>}
    </div>
  )
})

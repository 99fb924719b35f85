/*
 * Edits one cell: its text, its three format flags and the variables that can be put into it.
 * Typing goes through useTyping, which is given `write`; the format buttons call `write` directly,
 * so both end in a 'change-draft-settings' event for the cell's path. cellLook turns the same
 * flags into classes for drawing a cell.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react'
import { headerFooterVariables } from '#domain/layout'
import type { Path } from '#domain/paths'
import { event, view } from '#page/core'
import { Input, leaveField, UiButtonGroup, UiKitButton, UiTextarea, useTyping } from '#page/kit'
import type { Cell, Changes } from '#protocol'
import { variableName } from './template-text'

export interface CellEditorProps {
  /** In the settings of the draft. */
  path: Path
  cell: Cell
  /**
   * Serves as the accessible name of the field too.
   */
  placeholder: string
  /** Which variables it offers; all unless said otherwise. */
  variables?: ReadonlySet<string>
  multiLine?: boolean
}

const flags = [
  ['bold', 'phosphor/text-b', 'Bold'],
  ['italic', 'phosphor/text-italic', 'Italic'],
  ['underline', 'phosphor/text-underline', 'Underline'],
] as const

/** The text of a header, a footer or a block of the title page: its look, its words, and what the page fills in. */
export const CellEditor = view<CellEditorProps>('settings/cell-editor', (props, { dispatch, translate }) => {
  const { path, cell, placeholder, variables, multiLine = false } = props
  // The intersection type lets one ref fit both the single-line and the multi-line field, since
  // `shared` is spread into either.
  const field = useRef<HTMLInputElement & HTMLTextAreaElement>(null)
  // `read` travels as the third part of the text change. Changes of the look follow in the same
  // event, so text and look go out in one request.
  const write = (text: string, read: string, look: Changes = []) =>
    dispatch(event('change-draft-settings', { changes: [[[...path, 'text'], text, read], ...look] }))
  const typing = useTyping(cell.text, write)
  // Puts the text in place of the selection or at the caret. In 'Page 12' with '12' selected,
  // start is 5 and end is 7, so the result is 'Page ' plus the token. Without a mounted field both
  // fall to the text's length and the token is appended.
  const insert = (text: string) => {
    const { length } = typing.value
    const { selectionStart = length, selectionEnd = selectionStart } = field.current ?? {}
    // The defaults above cover undefined alone; the DOM can also give null for a selection, which
    // is caught here.
    const start = selectionStart ?? length
    typing.onChange(typing.value.slice(0, start) + text + typing.value.slice(selectionEnd ?? start))
    // Waits a frame so that the field can take the new value first. Set at once, the caret could
    // lie past the end of the old text and be cut back to it.
    requestAnimationFrame(() => {
      field.current?.focus()
      field.current?.setSelectionRange(start + text.length, start + text.length)
    })
  }
  const shared = {
    ref: field,
    value: typing.value,
    onBlur: typing.onBlur,
    placeholder,
    autoFocus: true,
    'aria-label': placeholder,
    // A single line hands each key press to leaveField, several lines just Escape, so that Enter
    // can still begin a new line.
    onKeyDown: (press: KeyboardEvent<HTMLElement>) => {
      if (!multiLine || press.key === 'Escape') leaveField(press)
    },
  }
  const box = useRef<HTMLDivElement>(null)
  // Runs once after mounting; 'nearest' scrolls no further than needed and not at all when the
  // editor is already in view.
  useEffect(() => {
    box.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return (
    <div ref={box} className="tw:flex tw:flex-col tw:gap-2">
      <div className="tw:flex tw:items-start tw:gap-2">
        <UiButtonGroup
          aria-label={translate('settings.text-formatting', 'Text formatting')}
          value={flags.flatMap(([flag]) => (cell[flag] ? [flag] : []))}
          onChange={(on) => {
            // Finds the flags that differ from the cell. With bold and italic set and `on` as
            // ['italic'], the one change is bold to undefined: a flag that is switched off is
            // removed, not stored as false.
            const changed = flags.filter(([flag]) => on.includes(flag) !== (cell[flag] === true))
            write(
              cell.text,
              cell.text,
              changed.map(([flag]) => [[...path, flag], on.includes(flag) || undefined]),
            )
          }}
          keepFocus
          items={flags.map(([value, icon, label]) => ({
            value,
            icon,
            tooltip: translate(`format.${value}`, label),
          }))}
        />
        {multiLine ? (
          <UiTextarea rows={4} {...shared} onChange={typing.onChange} />
        ) : (
          <Input {...shared} onChange={({ target }) => typing.onChange(target.value)} />
        )}
      </div>
      <div className="tw:flex tw:flex-wrap tw:gap-1">
        {[...headerFooterVariables.values()]
          .filter(({ token, isNotOffered }) => !isNotOffered && (variables?.has(token) ?? true))
          .map((variable) => (
            <UiKitButton
              key={variable.token}
              variant="outline"
              size="xs"
              icon="phosphor/plus"
              label={variableName(variable, translate)}
              tooltip={variable.token}
              keepFocus
              onClick={() => insert(variable.token)}
            />
          ))}
      </div>
    </div>
  )
})

/** How a cell's text is drawn. */
export const cellLook = (cell: Cell | undefined): string =>
  [cell?.bold && 'tw:font-bold', cell?.italic && 'tw:italic', cell?.underline && 'tw:underline']
    .filter(Boolean)
    .join(' ')

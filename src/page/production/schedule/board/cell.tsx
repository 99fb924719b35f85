import { type CSSProperties, type KeyboardEvent, type ReactNode, useRef, useState } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import type { Reader } from '../readers'

export interface CellProps {
  id: Id
  column: string
  /** As it is shown, and as it is typed where that is something else. */
  text: string
  typed?: string
  label: string
  read: Reader
  save: (value: string | number | undefined) => void
}

const gripOf = (element: Element) => element.closest('[data-row]')?.querySelector<HTMLElement>('[data-grip]')

const CellInput = view<CellProps>('production/cell-input', (props, { dispatch, subscribe, translate }) => {
  const { id, column, text, typed: stored = text, label, read, save } = props
  const kept = subscribe('unread-cell')
  const isKept = kept?.id === id && kept.column === column
  const [typed, setTyped] = useState(isKept ? kept.text : stored)
  const isDone = useRef(false)
  /** Whether the cell can be left: nothing that was typed is thrown away. */
  const finish = (): boolean => {
    if (isDone.current) return true
    const result = typed === stored ? undefined : read(typed, translate)
    if (result && 'problem' in result) {
      dispatch(event('keep-unread-cell', { id, column, text: typed, problem: result.problem }))
      return false
    }
    isDone.current = true
    if (result) save(result.value)
    dispatch(event('leave-schedule-cell', { id, column }))
    return true
  }
  const press = (keyEvent: KeyboardEvent<HTMLInputElement>) => {
    keyEvent.stopPropagation()
    if (keyEvent.nativeEvent.isComposing || (keyEvent.key !== 'Enter' && keyEvent.key !== 'Escape')) return
    keyEvent.preventDefault()
    const grip = gripOf(keyEvent.currentTarget)
    if (finish()) grip?.focus()
  }
  return (
    <input
      ref={(input) => {
        if (!input || isKept || input.dataset['entered']) return
        input.dataset['entered'] = 'yes'
        input.focus()
        input.select()
      }}
      aria-label={label}
      aria-invalid={isKept || undefined}
      value={typed}
      onChange={({ target }) => setTyped(target.value)}
      onKeyDown={press}
      onBlur={finish}
      onClick={(click) => click.stopPropagation()}
    />
  )
})

/** Shows a value; where the writer is, a field for it. */
export const Cell = view<CellProps & { className?: string; style?: CSSProperties; shown?: ReactNode }>(
  'production/cell',
  ({ className, style, shown, ...cell }, { subscribe }) => {
    const kept = subscribe('unread-cell')
    const isOpen =
      subscribe('focused-column', cell.id) === cell.column || (kept?.id === cell.id && kept.column === cell.column)
    return (
      <span data-cell={cell.column} className={className} style={style} title={cell.text || undefined}>
        {isOpen && subscribe('can-edit-topic?') ? <CellInput {...cell} /> : (shown ?? cell.text)}
      </span>
    )
  },
)

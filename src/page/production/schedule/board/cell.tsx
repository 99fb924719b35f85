import { type CSSProperties, type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { Id } from '#domain/ids'
import { textTogether } from '#domain/operations'
import { event, view } from '#page/core'
import { type Reader, readText } from '../readers'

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

const CellInput = view<CellProps>('production/cell-input', (props, context) => {
  const { dispatch, subscribe, system, translate } = context
  const { id, column, text, typed: stored = text, label, read, save } = props
  const kept = subscribe('unread-cell')
  const isKept = kept?.id === id && kept.column === column
  const goesOn = isKept && kept.goesOn === true
  const [typed, setTyped] = useState(isKept ? kept.text : stored)
  /** What stood there when somebody began. As long as they type nothing, the cell shows what others make of it. */
  const [from, setFrom] = useState(stored)
  if (from !== stored && typed === from) {
    setFrom(stored)
    setTyped(stored)
  }
  const isDone = useRef(false)
  /** Whether the cell can be left: nothing that was typed is thrown away. */
  const finish = (): boolean => {
    if (isDone.current) return true
    const wanted = read === readText ? textTogether(from, stored, typed) : typed
    const result = typed === stored ? undefined : read(wanted, translate)
    if (result && 'problem' in result) {
      dispatch(event('keep-unread-cell', { id, column, text: typed, problem: result.problem }))
      return false
    }
    isDone.current = true
    if (result) save(result.value)
    dispatch(event('leave-schedule-cell', { id, column }))
    return true
  }
  const gone = useRef(() => {})
  gone.current = () => {
    if (isDone.current || typed === stored || (isKept && !goesOn)) return
    const boardId = system.read('current-board-id') ?? ''
    const isHere = [...system.read('board-rows', boardId), ...system.read('unscheduled-ids', boardId)].includes(id)
    if (isHere || system.read('paragraph-kind', id) === 'schedule/sheet') {
      finish()
      return
    }
    dispatch(event('keep-typed-cell', { id, column, text: typed }))
    // The next letter is for the new row already.
    system.flush()
  }
  // Its row can go while somebody writes: they scroll on, or another board takes the place of this one.
  useLayoutEffect(() => () => gone.current(), [])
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
        if (!input || (isKept && !goesOn) || input.dataset['entered']) return
        input.dataset['entered'] = 'yes'
        input.focus()
        if (!goesOn) input.select()
      }}
      aria-label={label}
      aria-invalid={(isKept && !goesOn) || undefined}
      value={typed}
      onChange={({ target }) => setTyped(target.value)}
      onKeyDown={press}
      onBlur={finish}
      onClick={(click) => click.stopPropagation()}
    />
  )
})

interface CellLook {
  className?: string
  style?: CSSProperties
  shown?: ReactNode
  /** It stands within another cell. */
  role?: 'none'
}

/** Shows a value; where the writer is, a field for it. */
export const Cell = view<CellProps & CellLook>(
  'production/cell',
  ({ className, style, shown, role, ...cell }, { subscribe }) => {
    const kept = subscribe('unread-cell')
    const isKept = kept?.id === cell.id && kept.column === cell.column
    const isOpen = isKept || subscribe('focused-column', cell.id) === cell.column
    return (
      <span
        role={role ?? 'cell'}
        data-cell={cell.column}
        className={className}
        style={style}
        title={cell.text || undefined}
      >
        {isOpen && subscribe('can-edit-topic?') ? (
          <CellInput key={isKept && kept.goesOn ? 'goes on' : 'begins'} {...cell} />
        ) : (
          (shown ?? cell.text)
        )}
      </span>
    )
  },
)

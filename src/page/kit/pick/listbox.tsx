import { Fragment, type KeyboardEvent, type ReactNode, Suspense, useEffect, useRef, useState } from 'react'
import type { VirtuosoHandle } from 'react-virtuoso'
import { view } from '#page/core'
import { cn } from '../class-names'
import { Virtuoso } from '../list/virtuoso'

export const optionId = (listId: string, index: number): string => `${listId}-option-${index}`

const wrapped = (position: number, count: number) => (count === 0 ? -1 : ((position % count) + count) % count)

/**
 * Which entry of a list the keyboard is at while the caret stays in a field. It goes round at both ends; -1 when there
 * is nothing to be at. With `restsBefore` the round has one place more, before the first entry, where none is taken;
 * `upwards` is for lists that begin at the bottom.
 */
export function useListPosition(count: number, { restsBefore = false, upwards = false, first = 0 } = {}) {
  const [position, setPosition] = useState(Math.max(0, first))
  const active = restsBefore ? wrapped(position + 1, count + 1) - 1 : wrapped(position, count)
  return {
    active,
    setPosition,
    /** Takes the arrow keys; tells whether it did. */
    move: (event: KeyboardEvent): boolean => {
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
      if (step === undefined) return false
      event.preventDefault()
      event.stopPropagation()
      setPosition(active + (upwards ? -step : step))
      return true
    },
  }
}

/** Tab takes an entry of an open list; whoever goes back with Shift takes none. */
export const leavesBackwards = ({ key, shiftKey }: KeyboardEvent): boolean => key === 'Tab' && shiftKey

interface ListboxProps {
  id: string
  /** Its entries, drawn one by one; only those in sight exist in a long list. */
  count: number
  active: number
  renderOption: (index: number) => ReactNode
  /** A heading or a line above an entry: what it and those after it have in common. */
  renderAbove?: (index: number) => ReactNode
  optionKey?: (index: number) => string
  onChoose: (index: number) => void
  /** The pointer went to an entry; with it there is one place in the list, for the keyboard and the pointer. */
  onPoint?: (index: number) => void
  /** The pointer came to an entry, or left it. */
  onHover?: (index: number) => void
  isDisabled?: (index: number) => boolean
  isSelected?: (index: number) => boolean
  /** Any number of entries can be selected. */
  multiple?: boolean
  /** A CSS length. */
  maxHeight?: string | number
  'aria-label'?: string
  className?: string
  optionClassName?: string
}

/** Longer lists keep only what is in sight. */
const longList = 80
const rowHeight = 28
const rowsAtFirst = 12

const Option = view<{ render: () => ReactNode }>('kit/option', ({ render }) => render())

/** The entries that a field filters. The field keeps the keyboard; see `useListPosition`. */
export function Listbox(props: ListboxProps) {
  const { id, count, active, renderOption, optionKey = String, onChoose, isDisabled, isSelected } = props
  const { maxHeight = 288, className, optionClassName, onPoint, onHover, renderAbove } = props
  const list = useRef<VirtuosoHandle>(null)
  const long = count > longList
  const pointed = useRef(-1)
  useEffect(() => {
    // What the pointer is at is in sight; it doesn't move away from under it.
    if (active < 0 || active === pointed.current) return
    pointed.current = -1
    if (long) list.current?.scrollIntoView({ index: active, behavior: 'auto' })
    else document.getElementById(optionId(id, active))?.scrollIntoView({ block: 'nearest' })
  }, [active, long, id])

  const option = (index: number) => {
    const disabled = isDisabled?.(index) ?? false
    const row = (
      // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the field has the keyboard
      <div
        id={optionId(id, index)}
        role="option"
        aria-selected={isSelected ? isSelected(index) : index === active}
        aria-disabled={disabled || undefined}
        data-highlighted={index === active || undefined}
        className={cn(
          'tw:flex tw:min-h-7 tw:cursor-default tw:items-center tw:gap-2 tw:rounded-md tw:px-1.5 tw:py-1 tw:select-none tw:touch:min-h-11',
          !onPoint && 'tw:hover:bg-light-ui-off',
          'tw:data-highlighted:bg-light-ui-off tw:aria-disabled:text-faint-foreground tw:aria-disabled:[&_svg]:opacity-50',
          optionClassName,
        )}
        {...(onHover && { onPointerEnter: () => onHover(index), onPointerLeave: () => onHover(index) })}
        onPointerMove={({ movementX, movementY }) => {
          // A list that comes up under a resting pointer is none of its doing.
          if (!onPoint || index === active || (movementX === 0 && movementY === 0)) return
          pointed.current = index
          onPoint(index)
        }}
        onClick={(event) => {
          event.stopPropagation()
          if (!disabled) onChoose(index)
        }}
      >
        <Option render={() => renderOption(index)} />
      </div>
    )
    return (
      <Fragment key={optionKey(index)}>
        {renderAbove?.(index)}
        {row}
      </Fragment>
    )
  }
  return (
    <div
      id={id}
      role="listbox"
      aria-multiselectable={props.multiple}
      aria-label={props['aria-label']}
      className={cn('tw:overflow-x-hidden tw:overflow-y-auto tw:overscroll-contain tw:p-1 tw:empty:hidden', className)}
      style={{ maxHeight }}
      // The field keeps the focus.
      onMouseDown={(event) => event.preventDefault()}
    >
      {long ? (
        <Suspense fallback={Array.from({ length: rowsAtFirst }, (_, index) => option(index))}>
          <Virtuoso
            ref={list}
            tabIndex={-1}
            role="group"
            totalCount={count}
            defaultItemHeight={rowHeight}
            itemContent={option}
            style={{
              height: `min(${count * rowHeight}px, ${typeof maxHeight === 'number' ? `${maxHeight - 8}px` : maxHeight})`,
            }}
          />
        </Suspense>
      ) : (
        Array.from({ length: count }, (_, index) => option(index))
      )}
    </div>
  )
}

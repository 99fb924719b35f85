/*
 * Joins a popover toggle to a filterable list that is drawn only once `useFloating` has delivered
 * its component. One flag key links the two: the toggle receives it, and the `close` handed to the
 * entries dispatches `close-ui-flag` with the same key.
 */
import { type ReactElement, useId } from 'react'
import { event, type UiKey, view } from '#page/core'
import { useFloating } from '../floating'
import { UiPopoverToggle } from '../popover/popover'
import type { FilterEntriesProps } from './filter-entries'

interface FilterMenuProps extends Omit<FilterEntriesProps, 'close'> {
  trigger: ReactElement
  flagKey: UiKey | undefined
  disabled: boolean
  align: 'start' | 'center' | 'end' | undefined
  side: 'top' | 'bottom' | 'left' | 'right' | undefined
  className: string | undefined
}

const Entries = view<FilterEntriesProps>('kit/filter-menu-entries', (props) => {
  const floating = useFloating(true)
  return floating && <floating.FilterEntries {...props} />
})

/** A menu with so many entries that people type to find one. */
export const FilterMenu = view<FilterMenuProps>('kit/filter-menu', (props, { dispatch }) => {
  const { trigger, flagKey, disabled, align, side, className, ...entries } = props
  // Where the caller names no flag, the `useId` part keeps two menus on one page from sharing a
  // key and opening together.
  const ownKey = ['menu', useId()]
  const key = flagKey ?? ownKey
  return (
    <UiPopoverToggle
      trigger={trigger}
      flagKey={key}
      disabled={disabled}
      {...(align && { align })}
      {...(side && { side })}
      className={className ?? 'tw:w-72'}
    >
      <Entries {...entries} close={() => dispatch(event('close-ui-flag', { key }))} />
    </UiPopoverToggle>
  )
})

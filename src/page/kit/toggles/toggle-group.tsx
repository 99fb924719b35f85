/*
 * Draws a small set of choices as segments of a radio group, so that one at most is chosen. The
 * group passes the caller's value down and hands a pick back through `onChange`; each segment
 * draws its own item and tooltip. A typed alias at the end exposes the group to callers.
 */
import { Radio } from '@base-ui/react/radio'
import { RadioGroup } from '@base-ui/react/radio-group'
import type { FunctionComponent, ReactNode } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { type Tooltip, tooltipText, useTooltip } from '../tooltip/tip'

export interface ToggleGroupItem<V extends string> {
  value: V
  label?: ReactNode
  icon?: IconId
  /** Also the name of an entry without words. */
  tooltip?: Tooltip
  disabled?: boolean
}

export interface UiToggleGroupProps<V extends string = string> {
  /**
   * Undefined shows no segment as chosen. It is turned into null, which keeps the group
   * controlled.
   */
  value: V | undefined
  onChange?: (value: V) => void
  /**
   * Empty entries are left out, which allows optional items to be written inline.
   */
  items: readonly (ToggleGroupItem<V> | false | null | undefined)[]
  'aria-label'?: string
  'aria-labelledby'?: string
  size?: 'sm' | 'default'
  disabled?: boolean
  className?: string
}

/**
 * A component of its own because `useTooltip` is a hook: called in the group's loop, the number of
 * hooks would change with the items.
 */
const Segment = view<{ item: ToggleGroupItem<string>; small: boolean }>('kit/segment', (props) => {
  const { item, small } = props
  const tip = useTooltip(item.tooltip)
  // The radio is rendered as a real button, which `nativeButton` has to announce to the library.
  // `className` comes after the spread tooltip props, so they can't replace it.
  return (
    <Radio.Root
      value={item.value}
      disabled={item.disabled ?? false}
      aria-label={item.label === undefined ? tooltipText(item.tooltip) : undefined}
      nativeButton
      render={<button type="button" />}
      {...tip}
      className={cn(
        'tw:finger-y tw:inline-flex tw:items-center tw:justify-center tw:gap-1.5 tw:rounded-[4px] tw:phone:flex-auto tw:px-2.5 tw:font-medium tw:whitespace-nowrap tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground',
        'tw:data-checked:bg-popover tw:data-checked:text-foreground tw:data-checked:shadow-small tw:dark:data-checked:bg-dark-ui-off tw:data-disabled:text-faint-foreground tw:data-disabled:[&_svg]:opacity-50',
        small ? 'tw:h-5 tw:text-xs tw:touch:h-10 tw:touch:min-w-11' : 'tw:h-6 tw:touch:h-10 tw:touch:min-w-11',
      )}
    >
      {item.icon && <UiIcon icon={item.icon} size={small ? 12 : 16} />}
      {item.label}
    </Radio.Root>
  )
})

/** Exactly one of a few, all of them in sight. */
const ToggleGroupView = view<UiToggleGroupProps>('kit/toggle-group-view', (props) => {
  const { value, onChange, items, size = 'default', className, ...rest } = props
  return (
    <RadioGroup
      value={value ?? null}
      onValueChange={(next) => onChange?.(next as string)}
      className={cn('tw:inline-flex tw:w-fit tw:rounded-md tw:bg-light-ui-off tw:p-0.5 tw:phone:flex-wrap', className)}
      {...rest}
    >
      {items.map((item) => item && <Segment key={item.value} item={item} small={size === 'sm'} />)}
    </RadioGroup>
  )
})

/**
 * The view itself knows values as plain strings. The cast ties `value`, `items` and `onChange` to
 * one type, so with "list" | "grid" the callback takes just these two. Nothing checks this at run
 * time.
 */
export const UiToggleGroup = ToggleGroupView as unknown as <V extends string>(
  props: UiToggleGroupProps<V>,
) => ReturnType<FunctionComponent>

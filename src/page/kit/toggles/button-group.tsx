import { Toggle } from '@base-ui/react/toggle'
import { ToggleGroup } from '@base-ui/react/toggle-group'
import { view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { tooltipText, useTooltip } from '../tooltip/tip'
import type { ToggleGroupItem } from './toggle-group'

export interface UiButtonGroupProps {
  /** What is pressed. */
  value?: readonly string[]
  onChange?: (value: string[]) => void
  items: readonly (ToggleGroupItem<string> | false | null | undefined)[]
  'aria-label'?: string
  size?: 'sm' | 'default'
  disabled?: boolean
  /** Leaves the caret where it is. */
  keepFocus?: boolean
  className?: string
}

const GroupButton = view<{ item: ToggleGroupItem<string>; small: boolean }>(
  'editor.components.ui.toggles/button',
  (props) => {
    const { item, small } = props
    const tip = useTooltip(item.tooltip)
    return (
      <Toggle
        value={item.value}
        disabled={item.disabled ?? false}
        aria-label={item.label === undefined ? tooltipText(item.tooltip) : undefined}
        {...tip}
        className={cn(
          'tw:inline-flex tw:items-center tw:justify-center tw:gap-1.5 tw:px-2 tw:font-medium tw:text-muted-foreground tw:transition-colors tw:first:rounded-l-md tw:last:rounded-r-md tw:hover:tint tw:hover:text-foreground tw:focus-visible:z-10',
          'tw:data-pressed:bg-primary-wash tw:data-pressed:text-primary-text tw:data-disabled:text-faint-foreground tw:data-disabled:[&_svg]:opacity-50',
          'tw:not-first:border-l tw:not-first:border-border',
          small ? 'tw:h-7 tw:phone:h-11 tw:phone:min-w-11' : 'tw:h-8 tw:touch:h-11 tw:touch:min-w-11',
        )}
      >
        {item.icon && <UiIcon icon={item.icon} />}
        {item.label}
      </Toggle>
    )
  },
)

/** A strip of tools, any number of which are on. */
export const UiButtonGroup = view<UiButtonGroupProps>('editor.components.ui.toggles/button-group', (props) => {
  const { value = [], onChange, items, size = 'default', keepFocus = false, className, ...rest } = props
  return (
    <ToggleGroup
      multiple
      value={[...value]}
      onValueChange={(next) => onChange?.(next as string[])}
      onMouseDown={(event) => keepFocus && event.preventDefault()}
      className={cn(
        'tw:inline-flex tw:w-fit tw:rounded-md tw:bg-page tw:inset-ring tw:inset-ring-dark-ui-off',
        className,
      )}
      {...rest}
    >
      {items.map((item) => item && <GroupButton key={item.value} item={item} small={size === 'sm'} />)}
    </ToggleGroup>
  )
})

/*
 * Draws a list of tools as toggles in one group, where several can be pressed at once. The pressed
 * values come from the caller and changes go back through `onChange`, so nothing is remembered
 * here.
 */
import { view } from '#page/core'
import { UiIcon } from '../icon/icon'
import { tooltipText, useTooltip } from '../tooltip/tip'
import type { ToggleGroupItem as Item } from './toggle-group'
import { ToggleGroup, ToggleGroupItem } from './toggle-group-parts'

export interface UiButtonGroupProps {
  /** What is pressed. */
  value?: readonly string[]
  /**
   * Gets the whole new list: with "b" pressed, pressing "i" as well reports both.
   */
  onChange?: (value: string[]) => void
  /**
   * Empty entries are skipped, so a caller can write `condition && item`.
   */
  items: readonly (Item<string> | false | null | undefined)[]
  'aria-label'?: string
  size?: 'sm' | 'default' | 'lg'
  variant?: 'default' | 'outline'
  orientation?: 'horizontal' | 'vertical'
  /** Steps of 4 px between the tools; without it they are joined. */
  spacing?: number
  disabled?: boolean
  /** Leaves the caret where it is. */
  keepFocus?: boolean
  className?: string
}

/**
 * An item without a label takes its accessible name from the tooltip.
 */
const GroupButton = view<{ item: Item<string> }>('kit/group-button', ({ item }) => (
  <ToggleGroupItem
    value={item.value}
    disabled={item.disabled ?? false}
    aria-label={item.label === undefined ? tooltipText(item.tooltip) : undefined}
    {...useTooltip(item.tooltip)}
  >
    {item.icon && <UiIcon icon={item.icon} />}
    {item.label}
  </ToggleGroupItem>
))

/** A strip of tools, any number of which are on. */
export const UiButtonGroup = view<UiButtonGroupProps>('kit/ui-button-group', (props) => {
  // `look` is spread after the outline variant and the zero spacing, so a caller's own values
  // replace these.
  const { value = [], onChange, items, keepFocus = false, ...look } = props
  return (
    <ToggleGroup
      multiple
      variant="outline"
      spacing={0}
      value={value}
      onValueChange={(next) => onChange?.(next)}
      onMouseDown={(event) => keepFocus && event.preventDefault()}
      {...look}
    >
      {items.map((item) => item && <GroupButton key={item.value} item={item} />)}
    </ToggleGroup>
  )
})

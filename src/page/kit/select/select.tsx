/*
 * Draws a select whose choice is kept by useChoice and whose open state is a flag in the page's
 * state. Base UI knows the options by their item keys only; a chosen key is turned back into its
 * item, and that is handed to choose. The same content draws an option in the list and in the
 * trigger, there without its description.
 */
import { type FunctionComponent, useId } from 'react'
import { event, view } from '#page/core'
import { cn } from '../class-names'
import { ColorSwatch } from '../color/dot'
import { UiIcon } from '../icon/icon'
import { leaveMenu } from '../keyboard'
import type { SelectOption, SelectValue } from './select-options'
import {
  Select,
  SelectContent,
  SelectItemRow,
  SelectLabel,
  type SelectLook,
  SelectSeparator,
  SelectTrigger,
  SelectValueText,
} from './select-parts'
import { type ChoiceProps, useChoice } from './use-choice'

interface SelectItemContentProps {
  option: SelectOption
  /** Keeps the room of the dot, where others in the list have one. */
  reserveColor?: boolean
  /**
   * For the trigger, which has room for one line.
   */
  hideDescription?: boolean
}

/** What an option looks like: a dot of its colour, an icon, its label and a second line. */
export const UiSelectItemContent = ({ option, reserveColor, hideDescription }: SelectItemContentProps) => (
  <span className="tw:flex tw:min-w-0 tw:flex-1 tw:items-center tw:gap-2 tw:text-left">
    {(option.color || reserveColor) && <ColorSwatch color={option.color} />}
    {option.icon && <UiIcon icon={option.icon} className="tw:text-icon" />}
    <span className="tw:min-w-0 tw:flex-1">
      <span className={cn('tw:block tw:truncate', option.written && 'tw:written')}>{option.label}</span>
      {option.description && !hideDescription && (
        <span className="tw:block tw:truncate tw:text-xs tw:font-normal tw:text-faint-foreground">
          {option.description}
        </span>
      )}
    </span>
  </span>
)

export interface UiSelectProps<V extends SelectValue = SelectValue> extends ChoiceProps<V>, SelectLook {
  /**
   * Seldom seen together with a blank option, which itself counts as selected while there is
   * neither a value nor a default. The placeholder then shows only for a value that no option has.
   */
  placeholder?: string
  groupLabel?: string
  align?: 'start' | 'center' | 'end'
  id?: string
  name?: string
  required?: boolean
  className?: string
  contentClassName?: string
  'aria-label'?: string
  'aria-labelledby'?: string
  'aria-describedby'?: string
}

/** One choice out of a few; the list lies under its button. */
const SelectView = view<UiSelectProps>('kit/select-view', (props, { dispatch, subscribe }) => {
  const { placeholder, groupLabel, align, look, size, name, disabled, required, className, contentClassName } = props
  // Called even when an id is given, since hooks have to run on each render.
  const ownId = useId()
  const id = props.id ?? ownId
  // The id names the flag, so two selects with the same id would open and close together.
  const flag = ['select', id]
  // The props go in whole, because a value that is present but undefined means something else than
  // none: the caller then keeps the choice, and the widget's own is not looked at.
  const { items, choosable, selected, choose } = useChoice(props)
  // Keys stand in for values, which may repeat or be missing: the number 3 is "value:number:3" and
  // the text 3 is "value:string:3". No selection is null and a missing flag is false, as undefined
  // would let Base UI keep that state itself.
  return (
    <Select.Root
      value={selected?.itemKey ?? null}
      open={subscribe('ui-flag-open?', flag) === true}
      disabled={disabled ?? false}
      required={required ?? false}
      {...(name !== undefined && { name })}
      items={Object.fromEntries(choosable.map(({ itemKey, option }) => [itemKey, option.label]))}
      onOpenChange={(open) => {
        // This only asks for the change; the list opens or closes once the flag comes back through
        // the subscription.
        dispatch(event(open ? 'open-ui-flag' : 'close-ui-flag', { key: flag }))
        if (!open) leaveMenu()
      }}
      onValueChange={(key) => {
        // A key that belongs to no item, null included, chooses nothing. A click on another row
        // arrives here alone, as the row's own handler acts only for the selected item, so no
        // action runs twice.
        const item = choosable.find(({ itemKey }) => itemKey === key)
        if (item) choose(item)
      }}
    >
      <SelectTrigger
        id={id}
        look={look}
        size={size}
        className={className}
        aria-label={props['aria-label']}
        aria-labelledby={props['aria-labelledby']}
        aria-describedby={props['aria-describedby']}
      >
        <SelectValueText>
          {selected ? (
            <UiSelectItemContent option={selected.option} hideDescription />
          ) : (
            (placeholder ?? props.blank?.label ?? '')
          )}
        </SelectValueText>
      </SelectTrigger>
      <SelectContent align={align ?? 'start'} className={contentClassName}>
        <Select.Group>
          {groupLabel && <SelectLabel>{groupLabel}</SelectLabel>}
          {items.map((item) =>
            item.option.separator ? (
              <SelectSeparator key={item.itemKey} />
            ) : (
              <SelectItemRow
                key={item.itemKey}
                value={item.itemKey}
                label={item.text}
                disabled={item.option.disabled ?? false}
                className={cn(item.option.description && 'tw:py-1')}
                // Choosing what is chosen already runs its action too.
                onClick={() => item === selected && choose(item)}
              >
                <UiSelectItemContent option={item.option} />
              </SelectItemRow>
            ),
          )}
        </Select.Group>
      </SelectContent>
    </Select.Root>
  )
})

/**
 * A view has one fixed type of props. The cast gives callers the type of their own values back, so
 * that onChange receives it, and changes nothing at run time.
 */
export const UiSelect = SelectView as unknown as <V extends SelectValue>(
  props: UiSelectProps<V>,
) => ReturnType<FunctionComponent>

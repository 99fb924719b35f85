/*
 * Draws a switch as a button with the matching role, alone or with a label beside it. The state
 * belongs to the caller: a press reports the opposite of `checked` and dispatches the given
 * events, and the thumb moves once a new `checked` arrives.
 */
import { type ReactNode, useId } from 'react'
import { view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { Label } from '../parts/field'

export interface UiSwitchProps {
  checked: boolean
  onChange?: (checked: boolean) => void
  event?: Events
  label?: ReactNode
  size?: 'sm' | 'default'
  disabled?: boolean
  /** Leaves the caret where it is. */
  keepFocus?: boolean
  id?: string
  className?: string
  'aria-label'?: string
  'aria-labelledby'?: string
}

/** On or off, at once: for settings. In forms that are sent use `UiCheckbox`. */
export const UiSwitch = view<UiSwitchProps>('kit/ui-switch', (props, { dispatch }) => {
  const {
    checked,
    onChange,
    event,
    label,
    size = 'default',
    keepFocus = false,
    disabled = false,
    className,
    id: givenId,
    ...rest
  } = props
  // Called even when an id is given, because hooks must run in the same order on every render.
  const ownId = useId()
  const id = givenId ?? ownId
  // The thumb travels the track's width less padding and its own size. In Tailwind steps that is 7
  // − 1 − 3 = 3 for the small one and 9 − 1 − 4 = 4 for the default, so these classes must change
  // together.
  const small = size === 'sm'
  const control = (
    <button
      type="button"
      role="switch"
      data-slot="switch"
      data-size={size}
      id={id}
      aria-checked={checked}
      disabled={disabled}
      onClick={() => {
        onChange?.(!checked)
        dispatchAll(dispatch, event)
      }}
      onMouseDown={(press) => keepFocus && press.preventDefault()}
      className={cn(
        'tw:finger tw:flex tw:shrink-0 tw:items-center tw:rounded-full tw:bg-input tw:p-0.5 tw:transition-colors tw:aria-checked:bg-primary tw:disabled:opacity-50',
        small ? 'tw:h-4 tw:w-7' : 'tw:h-5 tw:w-9',
        className,
      )}
      {...rest}
    >
      <span
        data-slot="switch-thumb"
        className={cn(
          'tw:rounded-full tw:bg-white tw:shadow-small tw:transition-transform',
          small ? 'tw:size-3' : 'tw:size-4',
          checked && (small ? 'tw:translate-x-3' : 'tw:translate-x-4'),
        )}
      />
    </button>
  )
  // `className` and the id stay on the button in both cases.
  if (label === undefined) return control
  return (
    <div className="tw:group tw:flex tw:items-center tw:gap-2" data-disabled={disabled || undefined}>
      {control}
      <Label htmlFor={id} className="tw:font-normal">
        {label}
      </Label>
    </div>
  )
})

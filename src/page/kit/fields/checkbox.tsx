/*
 * Draws a checkbox as a button with the checkbox role, alone or in a field with label and
 * description. The box holds no state of its own: a press reports the opposite of the checked
 * value to the handler, then dispatches the given events, and the tick moves when the owner passes
 * the new value. The same look is shared with a plain mark that can't be pressed.
 */
import { cva } from 'class-variance-authority'
import { type ReactNode, useId } from 'react'
import { view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { Field, FieldContent, FieldDescription, FieldLabel } from '../parts/field'

const box = cva([
  'tw:finger tw:grid tw:size-4 tw:shrink-0 tw:place-items-center tw:rounded-sm tw:bg-page tw:inset-ring tw:inset-ring-input tw:transition-colors',
  'tw:disabled:opacity-50 tw:aria-invalid:inset-ring-destructive',
])
/**
 * Goes on top of the box classes when it is ticked, and for mixed ones too.
 */
const ticked = 'tw:bg-primary tw:text-primary-foreground tw:inset-ring-transparent'

/** Only the look of a box, for rows that are ticked as a whole. */
export const TickMark = ({ checked }: { checked: boolean }) => (
  <span aria-hidden className={cn(box(), checked && ticked)}>
    {checked && <UiIcon icon="phosphor/check" size={12} />}
  </span>
)

export interface UiCheckboxProps {
  /**
   * Undefined counts as not ticked, so the first press reports true.
   */
  checked: boolean | undefined
  onChange?: (checked: boolean) => void
  event?: Events
  label?: ReactNode
  description?: ReactNode
  /** Some of what it stands for is on. */
  mixed?: boolean
  disabled?: boolean
  /**
   * Unlike a disabled box, this one can still be focused and is read out; its presses do nothing.
   */
  readOnly?: boolean
  id?: string
  className?: string
  'aria-label'?: string
}

/** A box to tick, with its words; pressing the words ticks it too. */
export const UiCheckbox = view<UiCheckboxProps>('kit/ui-checkbox', (props, { dispatch }) => {
  const { checked = false, onChange, event, label, description, mixed = false, className, id: givenId } = props
  const { disabled, readOnly = false } = props
  const ownId = useId()
  const id = givenId ?? ownId
  // A button knows no read-only state of its own, so the check has to stand here. The mixed state
  // plays no part: a mixed box with checked false reports true.
  const change = () => {
    if (readOnly) return
    onChange?.(!checked)
    dispatchAll(dispatch, event)
  }
  const control = (
    <button
      type="button"
      role="checkbox"
      data-slot="checkbox"
      id={id}
      aria-label={props['aria-label']}
      aria-checked={mixed ? 'mixed' : checked}
      aria-readonly={readOnly || undefined}
      aria-describedby={description ? `${id}-description` : undefined}
      disabled={disabled}
      className={cn(box(), (checked || mixed) && ticked, description !== undefined && 'tw:mt-0.5')}
      onClick={change}
      // The return key is the dialog's.
      onKeyDown={(press) => press.key === 'Enter' && press.preventDefault()}
    >
      {(checked || mixed) && <UiIcon icon={mixed ? 'phosphor/minus' : 'phosphor/check'} size={12} />}
    </button>
  )
  // Without a label there is no field around it, as in rows that bring their own words.
  if (label === undefined) return control
  return (
    <Field orientation="horizontal" data-disabled={disabled} className={className}>
      {control}
      {description === undefined ? (
        <FieldLabel htmlFor={id} className="tw:font-normal tw:touch:min-h-11">
          {label}
        </FieldLabel>
      ) : (
        <FieldContent>
          <FieldLabel htmlFor={id}>{label}</FieldLabel>
          <FieldDescription id={`${id}-description`}>{description}</FieldDescription>
        </FieldContent>
      )}
    </Field>
  )
})

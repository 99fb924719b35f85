/*
 * Draws a text input with label, hint, error, icon and button, and turns what is typed into a
 * value by the input's type. The text shown comes from the owner's value, or else from a UI value
 * in the state; with neither, the browser keeps it and starts from the initial value. A change
 * goes to the state, the owner and the given events in this order, and last to useOwnText, which
 * keeps the typed text on show while the state is still behind.
 */
import { type ChangeEvent, type ComponentProps, type FocusEvent, type ReactNode, useId } from 'react'
import { event, type ParamsOf, type UiKey, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { Field, FieldDescription, FieldError, FieldLabel } from '../parts/field'
import { Input, InputGroup, InputGroupAddon, InputGroupInput } from '../parts/input-group'
import { useOwnText } from './own-text'

/**
 * Size and the two handlers are left out because they are declared anew below, with other types
 * than the input's own.
 */
type Passed = Omit<ComponentProps<'input'>, 'size' | 'value' | 'defaultValue' | 'onChange' | 'onBlur' | 'className'>

export interface UiTextFieldProps extends Passed {
  label?: ReactNode
  description?: ReactNode
  /** What is wrong; marks the field. */
  error?: ReactNode
  /** The UI value that every change is written to; also what is shown when no `value` is given. */
  valueKey?: UiKey
  value?: string | number
  /**
   * Counts in a field that has neither value nor valueKey.
   */
  initialValue?: string | number
  onChange?: (value: FieldValue) => void
  onBlur?: (value: FieldValue) => void
  /** Dispatched on every change, as it stands. */
  changeEvent?: Events
  icon?: IconId
  /** At the end of the field, for example one that shows a password. */
  button?: UiKitButtonProps
  size?: 'sm' | 'default' | 'lg'
  className?: string
}

/** Numbers for fields of type number, minutes after midnight for times; nothing for an empty one of these. */
export type FieldValue = string | number | undefined

/**
 * The time 07:30 becomes 7 * 60 + 30 = 450. An empty time has no minutes part and gives undefined.
 * An empty number is checked beforehand, since Number would make 0 of it.
 */
function convertInputValue(type: string, text: string): FieldValue {
  if (type === 'number') return text.trim() === '' || Number.isNaN(Number(text)) ? undefined : Number(text)
  if (type !== 'time') return text
  const [hours, minutes] = text.split(':').map(Number)
  return hours === undefined || minutes === undefined ? undefined : hours * 60 + minutes
}

const heights = { sm: 'tw:h-7 tw:text-sm tw:touch:h-11', default: '', lg: 'tw:h-10 tw:touch:h-11' }

/** A line to type into, with its label, its hint and what is wrong with it. */
export const UiTextField = view<UiTextFieldProps>('kit/ui-text-field', (props, context) => {
  const { label, description, error, valueKey, value, initialValue, onChange, onBlur, changeEvent, ...more } = props
  const { icon, button, size = 'default', className, type = 'text', autoFocus, id: givenId, ...rest } = more
  const { dispatch, subscribe } = context
  const ownId = useId()
  const id = givenId ?? ownId
  const sensitive = type === 'password' || rest.autoComplete === 'one-time-code'
  const stored = valueKey === undefined ? undefined : subscribe('ui-value', valueKey as never)
  // Passing value as undefined also makes the field controlled, and it shows an empty text then.
  // So the input doesn't switch between the two modes when a value arrives later.
  const controlled = 'value' in props || valueKey !== undefined
  const own = useOwnText(value ?? (stored as string | undefined) ?? '')

  // Hint, error and the caller's own descriptions are joined, because the result replaces the
  // caller's attribute in the spread below.
  const ids = [description && `${id}-description`, error && `${id}-error`, rest['aria-describedby']]
  // The caller's properties come first, so that the ones set here win.
  const input = {
    ...rest,
    id,
    type,
    'data-autofocus': autoFocus || undefined,
    autoFocus,
    'aria-invalid': error ? true : rest['aria-invalid'],
    'aria-describedby': ids.filter(Boolean).join(' ') || undefined,
    ...(controlled ? { value: own.shown } : { defaultValue: initialValue }),
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => {
      const next = convertInputValue(type, target.value)
      if (valueKey !== undefined)
        dispatch(
          event('set-ui-value', {
            key: valueKey,
            value: next,
            ...(sensitive && { sensitive }),
          } as ParamsOf<'set-ui-value'>),
        )
      onChange?.(next)
      dispatchAll(dispatch, changeEvent)
      // This has to follow the dispatches: it flushes the system and then looks whether something
      // is still on its way. It gets the raw text, since 1.0 would already be 1 after conversion.
      own.heard(target.value)
    },
    // Read from the input itself, so the owner gets what stands there even if its value property
    // is behind.
    onBlur: ({ target }: FocusEvent<HTMLInputElement>) => onBlur?.(convertInputValue(type, target.value)),
  }
  // Grouped and plain inputs are different components. A field that gets its first icon or button
  // while in use is mounted anew, and loses focus and any text the browser kept.
  const grouped = icon !== undefined || button !== undefined
  const control = grouped ? (
    <InputGroup className={heights[size]}>
      <InputGroupInput {...input} />
      {icon && (
        <InputGroupAddon>
          <UiIcon icon={icon} />
        </InputGroupAddon>
      )}
      {button && (
        // A form or dialog around it takes these keys for its own.
        <InputGroupAddon
          align="inline-end"
          onKeyDown={(event) => (event.key === 'Enter' || event.key === ' ') && event.stopPropagation()}
        >
          <UiKitButton
            variant="quiet"
            size="xs"
            keepFocus
            stopPropagation
            {...button}
            disabled={rest.disabled || button.disabled}
          />
        </InputGroupAddon>
      )}
    </InputGroup>
  ) : (
    <Input {...input} className={heights[size]} />
  )
  return (
    <Field data-invalid={error ? true : undefined} data-disabled={rest.disabled} className={cn(className)}>
      {label && <FieldLabel htmlFor={id}>{label}</FieldLabel>}
      {control}
      {description && <FieldDescription id={`${id}-description`}>{description}</FieldDescription>}
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </Field>
  )
})

import { event, type Forms, type ParamsOf, type UiKey, view } from '#page/core'
import { UiCheckbox, type UiCheckboxProps } from '../fields/checkbox'

type Passed = Omit<UiCheckboxProps, 'checked' | 'onChange' | 'event' | 'mixed'>

interface UiFormToggleProps extends Passed {
  form: keyof Forms
  field: string
  /** Ticked while the field is off. */
  inverse?: boolean
}

/** A box that ticks a field of a form. */
export const UiFormToggle = view<UiFormToggleProps>(
  'kit/ui-form-toggle',
  ({ form, field, inverse = false, ...rest }, { subscribe, dispatch }) => (
    <UiCheckbox
      {...rest}
      checked={(subscribe('form-field', form, field) === true) !== inverse}
      onChange={(checked) =>
        dispatch(event('set-form-field', { form, field, value: checked !== inverse } as ParamsOf<'set-form-field'>))
      }
    />
  ),
)

/** A box that ticks a UI flag. */
export const UiBoundCheckbox = view<Passed & { flagKey: UiKey }>(
  'kit/ui-bound-checkbox',
  ({ flagKey, ...rest }, { subscribe }) => (
    <UiCheckbox
      {...rest}
      checked={subscribe('ui-flag-open?', flagKey) === true}
      event={event('toggle-ui-flag', { key: flagKey })}
    />
  ),
)

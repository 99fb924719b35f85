import { event, type ParamsOf, view } from '#page/core'
import { UiKitButton, UiTextField } from '#page/kit'

interface CodeFieldProps {
  id: string
  form: 'login' | 'reauthenticate'
  field: 'otp' | 'code'
  label: string
  size?: 'lg'
  wrong?: boolean
  /** Who knows of none may leave it empty. */
  optional?: boolean
  describedBy?: string
}

/** The code of an authenticator app; whoever lost the app types the words that were written down for that. */
export const CodeField = view<CodeFieldProps>('account/code-field', (props, context) => {
  const { id, form, field, label, size, wrong, optional = false, describedBy } = props
  const { subscribe, dispatch, translate } = context
  const state = (subscribe('form-state', form) ?? {}) as { byResetWords?: boolean } & Record<string, unknown>
  const { byResetWords = false } = state
  const change = (name: string, value: unknown) =>
    dispatch(event('set-form-field', { form, field: name, value, sensitive: true } as ParamsOf<'set-form-field'>))
  return (
    <div className="tw:flex tw:flex-col tw:gap-1.5">
      <UiTextField
        key={String(byResetWords)}
        id={id}
        {...(size && { size })}
        label={byResetWords ? translate('code.words', 'Reset code') : label}
        {...(byResetWords
          ? { autoCapitalize: 'none', autoComplete: 'off' }
          : { autoComplete: 'one-time-code', inputMode: 'numeric', pattern: '[0-9]{6}', maxLength: 6 })}
        required={!optional}
        autoFocus={!optional}
        value={String(state[field] ?? '')}
        onChange={(value) => change(field, value)}
        {...(wrong && { 'aria-invalid': true, 'aria-describedby': describedBy })}
      />
      <UiKitButton
        variant="link"
        size="sm"
        className="tw:self-start"
        label={
          byResetWords
            ? translate('code.use-app', 'Use the code of my authenticator app')
            : translate('code.lost-app', 'Lost access to your authenticator?')
        }
        onClick={() => {
          change(field, undefined)
          change('byResetWords', !byResetWords)
        }}
      />
    </div>
  )
})

import { useState } from 'react'
import { view } from '#page/core'
import { UiTextField, type UiTextFieldProps } from '#page/kit'

/** A password that can be looked at while it is typed. */
export const PasswordField = view<UiTextFieldProps>('account/password-field', (props, { translate }) => {
  const [shown, setShown] = useState(false)
  return (
    <UiTextField
      {...props}
      type={shown ? 'text' : 'password'}
      button={{
        icon: shown ? 'phosphor/eye-slash' : 'phosphor/eye',
        tooltip: shown ? translate('signup.hide', 'Hide password') : translate('signup.show', 'Show password'),
        onClick: () => setShown(!shown),
      }}
    />
  )
})

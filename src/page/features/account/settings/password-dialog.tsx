/*
 * Asks for a new password twice and submits it, for accounts that have one as well as for those
 * that set their first. Both inputs live in the change-password form, marked sensitive whenever
 * they are written. The view checks just enough to enable its button; submit-new-password compares
 * the two, sends the request and reports errors back into the form. Success clears the form, and
 * with it open, which closes the dialog.
 */
import type { FormEvent } from 'react'
import { type AppEvent, event, type Forms, type ParamsOf, view } from '#page/core'
import { FieldError, ModalHost, UiDialogContent } from '#page/kit'
import { shortestPassword } from '../signup'
import { PasswordField } from '../views/password-field'
import { PasswordStrengthMeter } from '../views/password-strength-meter'

const form = 'change-password'
const close: AppEvent = event('clear-form', { form })

const PasswordForm = view('account/password-form', (_props, { subscribe, dispatch, translate }) => {
  const account = subscribe('current-account')
  const state = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  const { password = '', confirmation = '', error } = state
  // Whether a password exists changes title and button label, nothing else: the same event and
  // request serve both cases.
  const title = account?.hasPassword
    ? translate('password.change-title', 'Change your password')
    : translate('password.set-title', 'Set your password')
  // Called once per field, it returns the change handler for that field. The cast is needed
  // because the field is a union here, which the compiler does not match with the parameters of a
  // single field.
  const change = (field: 'password' | 'confirmation') => (value: unknown) =>
    dispatch(event('set-form-field', { form, field, value, sensitive: true } as ParamsOf<'set-form-field'>))
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    // Sent without checking for a running request, as the handler itself ignores a repeated
    // submit.
    dispatch(event('submit-new-password'))
  }
  // The button needs the minimum length and some confirmation, not an equal one: a difference is
  // told after submitting, so nobody is corrected in the middle of typing. The hidden email input
  // gives password managers the user name to which the new password belongs. The strength meter
  // gets the same address as something already known about the user.
  return (
    <form data-slot="change-password" className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId="change-password-title"
        title={title}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('password.cancel', 'Cancel'), event: close },
          {
            submit: true,
            loading: subscribe('request-state', 'set-password')?.loading,
            disabled: password.length < shortestPassword || confirmation === '',
            label: account?.hasPassword
              ? translate('password.change', 'Change password')
              : translate('password.set', 'Set password'),
          },
        ]}
      >
        <input type="email" autoComplete="username" value={account?.email ?? ''} readOnly hidden />
        <PasswordField
          id="account-new-password"
          label={translate('password.new', 'New password')}
          description={translate('password.short', 'Minimum %1 characters', [shortestPassword])}
          autoComplete="new-password"
          autoFocus
          value={password}
          onChange={change('password')}
        />
        <PasswordStrengthMeter id="account-password-strength" password={password} known={account?.email ?? ''} />
        <PasswordField
          id="account-confirm-password"
          label={translate('password.confirm', 'Confirm password')}
          autoComplete="new-password"
          value={confirmation}
          onChange={change('confirmation')}
        />
        <FieldError>{error}</FieldError>
      </UiDialogContent>
    </form>
  )
})

export const PasswordDialog = view('account/password-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', form, 'open') === true}
    closeEvent={close}
    aria-labelledby="change-password-title"
  >
    <PasswordForm />
  </ModalHost>
))

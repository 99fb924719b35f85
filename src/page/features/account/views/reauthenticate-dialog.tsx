import type { FormEvent } from 'react'
import { type AppEvent, type Forms, view } from '#page/core'
import { FieldError, modalTitleId, UiDialogContent, UiTextField } from '#page/kit'

/** The session ended while the page was in use, or somebody wants to change how to sign in: proves who they are. */
export const ReauthenticateDialog = view('editor.components.session/reauthenticate', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const form = (subscribe('form-state', 'reauthenticate') ?? {}) as Partial<Forms['reauthenticate']>
  const account = subscribe('current-account')
  const change = (field: keyof Forms['reauthenticate']) => (value: unknown) =>
    dispatch(['set-form-field', { form: 'reauthenticate', field, value, sensitive: true }] as AppEvent)
  const submit = (event: FormEvent) => {
    event.preventDefault()
    dispatch(['submit-reauth-password'])
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        width="question"
        titleId={modalTitleId}
        title={translate('reauth.title', 'Re-authenticate')}
        description={
          form.unlock
            ? translate('reauth.unlock-text', 'Enter your password to change your account.')
            : translate(
                'reauth.text',
                'Session expired. To protect your account, please re-authenticate before continuing.',
              )
        }
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          form.unlock
            ? { label: translate('reauth.cancel', 'Cancel'), event: ['close-modal'] }
            : { label: translate('reauth.sign-out', 'Sign out'), event: ['logout', { force: true }] },
          { label: translate('reauth.submit', 'Re-authenticate'), submit: true, loading: form.submitting },
        ]}
      >
        <input type="email" autoComplete="username" value={account?.email ?? ''} readOnly hidden />
        <UiTextField
          id="reauthenticate-password"
          type="password"
          label={translate('reauth.password-label', 'Password')}
          autoComplete="current-password"
          required
          autoFocus
          value={form.password ?? ''}
          onChange={change('password')}
        />
        {account?.twoFactor && (
          <UiTextField
            id="reauthenticate-otp"
            label={translate('reauth.code-label', 'Authentication code')}
            autoComplete="one-time-code"
            inputMode="numeric"
            pattern="[0-9]{6}"
            maxLength={6}
            required
            value={form.code ?? ''}
            onChange={change('code')}
          />
        )}
        <FieldError>{form.error}</FieldError>
      </UiDialogContent>
    </form>
  )
})

import { type FormEvent, useEffect } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import { FieldError, modalTitleId, UiDialogContent, UiKitButton, UiTextField } from '#page/kit'
import { providerNames } from '../providers'
import { askProvider, cancelProviderWindow } from '../reauth-window'
import { CodeField } from './code-field'
import { providerIcons } from './provider-buttons'

/** The session ended while the page was in use, or somebody wants to change how to sign in: proves who they are. */
export const ReauthenticateDialog = view('account/reauthenticate-dialog', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const form = (subscribe('form-state', 'reauthenticate') ?? {}) as Partial<Forms['reauthenticate']>
  const account = subscribe('current-account')
  const methods = subscribe('sign-in-facts')?.methods ?? ['password']
  const providers = methods.filter((method) => method !== 'password')
  const busy = form.submitting || form.waiting
  useEffect(() => cancelProviderWindow, [])
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('submit-reauth-password'))
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        width="question"
        titleId={modalTitleId}
        title={translate('reauth.title', 'Re-authenticate')}
        description={
          form.unlock
            ? translate('reauth.unlock-text', 'Confirm that it is you to go on.')
            : translate(
                'reauth.text',
                'Session expired. To protect your account, please re-authenticate before continuing.',
              )
        }
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          form.unlock
            ? { label: translate('reauth.cancel', 'Cancel'), event: event('close-modal'), variant: 'outline' }
            : {
                label: translate('reauth.sign-out', 'Sign out'),
                event: event('logout', { leaveWork: true }),
                variant: 'outline',
              },
          ...(methods.includes('password')
            ? [
                {
                  label: translate('reauth.submit', 'Re-authenticate'),
                  submit: true,
                  loading: form.submitting,
                  disabled: form.waiting,
                },
              ]
            : []),
        ]}
      >
        {providers.map((provider) => (
          <UiKitButton
            key={provider}
            variant="outline"
            fullWidth
            icon={providerIcons[provider]}
            label={translate('reauth.continue-with', 'Continue with %1', [providerNames[provider]])}
            disabled={busy}
            onClick={() => void askProvider(system, provider)}
          />
        ))}
        {methods.includes('password') && (
          <>
            <input type="email" autoComplete="username" value={account?.email ?? ''} readOnly hidden />
            <UiTextField
              id="reauthenticate-password"
              type="password"
              label={translate('reauth.password-label', 'Password')}
              autoComplete="current-password"
              required
              autoFocus
              disabled={busy}
              value={form.password ?? ''}
              onChange={(value) =>
                dispatch(
                  event('set-form-field', {
                    form: 'reauthenticate',
                    field: 'password',
                    value,
                    sensitive: true,
                  } as ParamsOf<'set-form-field'>),
                )
              }
            />
            {(account?.twoFactor || form.codeNeeded) && (
              <CodeField
                optional={!form.codeNeeded}
                id="reauthenticate-otp"
                form="reauthenticate"
                field="code"
                label={translate('reauth.code-label', 'Authentication code')}
              />
            )}
          </>
        )}
        {form.waiting && (
          <p role="status" className="tw:text-muted-foreground">
            {translate('reauth.waiting', 'Complete sign-in in the browser. This window will update automatically.')}
          </p>
        )}
        <FieldError>{form.error}</FieldError>
      </UiDialogContent>
    </form>
  )
})

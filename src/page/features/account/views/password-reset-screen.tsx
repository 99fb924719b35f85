import type { FormEvent } from 'react'
import { event, view } from '#page/core'
import { TopicLink, textLink, UiKitButton, UiTextField } from '#page/kit'
import { MailNote } from './mail-note'
import { SessionPage } from './session-page'

export const PasswordResetScreen = view('account/password-reset-screen', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const email = String(subscribe('form-field', 'password-reset', 'email') ?? '')
  const { loading, done, error } = subscribe('request-state', 'request-password-reset') ?? {}
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('request-password-reset'))
  }
  return (
    <SessionPage title={translate('reset.title', 'Reset your password')}>
      {done ? (
        <>
          <p role="status">
            {translate(
              'reset.sent',
              'If %1 has an account, an email with a link is on its way. It works for an hour.',
              [email],
            )}
          </p>
          <MailNote />
        </>
      ) : (
        <form data-slot="session-form" className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
          <UiTextField
            id="email"
            size="lg"
            type="email"
            label={translate('reset.email', 'Email address')}
            description={translate('reset.hint', 'We will send you a link where you can reset your password.')}
            autoComplete="username"
            required
            autoFocus
            value={email}
            onChange={(value) =>
              dispatch(event('set-form-field', { form: 'password-reset', field: 'email', value: String(value ?? '') }))
            }
            error={
              error && (error.message ?? translate('reset.failed', 'The email could not be sent. Please try again.'))
            }
          />
          <UiKitButton
            size="lg"
            submit
            fullWidth
            loading={loading}
            label={translate('reset.submit', 'Send password reset email')}
          />
        </form>
      )}
      <p className="tw:flex tw:gap-2">
        {translate('reset.remembered', 'Remembered your password?')}
        <TopicLink topic={['login']} href="/login" className={textLink}>
          {translate('reset.sign-in', 'Sign in')}
        </TopicLink>
      </p>
    </SessionPage>
  )
})

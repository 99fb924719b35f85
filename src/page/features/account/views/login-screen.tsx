import type { FormEvent } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import { TopicLink, textLink, UiKitButton, UiSelect, UiTextField } from '#page/kit'
import type { SessionDays } from '#protocol'
import { longestSession } from '../login'
import { AccountDeletedNotice } from './account-deleted'
import { CodeField } from './code-field'
import { CustomConfigNotice } from './custom-config-notice'
import { NativeSessionScreen, passwordFlag } from './native-session-screen'
import { ProviderButtons } from './provider-buttons'
import { SessionPage } from './session-page'

const SessionLength = view<{ days: SessionDays; onChange: (days: SessionDays | undefined) => void }>(
  'account/session-length',
  ({ days, onChange }, { translate }) => (
    <div className="tw:flex tw:flex-col tw:gap-1.5">
      <div className="tw:flex tw:items-center tw:justify-between tw:gap-3">
        {translate('login.keep', 'Keep me signed in')}
        <UiSelect<SessionDays>
          aria-label={translate('login.length', 'Session duration')}
          align="end"
          value={days}
          onChange={onChange}
          options={[
            { value: 0, label: translate('login.session', 'until I close my browser') },
            { value: 30, label: translate('login.month', '30 days') },
            { value: 90, label: translate('login.quarter', '90 days') },
            { value: 3650, label: translate('login.always', 'indefinitely') },
          ]}
        />
      </div>
      {days === 0 && (
        <p className="tw:text-xs tw:text-warn">
          {translate('login.session-warning', 'Going offline may lead to data loss.')}
        </p>
      )}
    </div>
  ),
)

/** E-mail address and password, and the code of an authenticator app once it turns out to be needed. */
const LoginForm = view('account/login-form', (_props, { subscribe, dispatch, translate, env }) => {
  const form = (subscribe('form-state', 'login') ?? {}) as Partial<Forms['login']>
  const change = (field: keyof Forms['login']) => (value: unknown) =>
    dispatch(event('set-form-field', { form: 'login', field, value, sensitive: true } as ParamsOf<'set-form-field'>))
  const wrong = form.error ? { 'aria-invalid': true, 'aria-describedby': 'login-error' } : {}
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('login'))
  }
  return (
    <form data-slot="session-form" className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
      <UiTextField
        id="email"
        size="lg"
        type="email"
        label={translate('login.email', 'Email address')}
        autoComplete="username"
        required
        autoFocus
        value={form.email ?? ''}
        onChange={change('email')}
        {...wrong}
      />
      <UiTextField
        id="password"
        size="lg"
        type="password"
        label={translate('login.password', 'Password')}
        autoComplete="current-password"
        required
        value={form.password ?? ''}
        onChange={change('password')}
        {...wrong}
      />
      {form.otpRequired && (
        <CodeField
          id="otp"
          form="login"
          field="otp"
          size="lg"
          label={translate('login.otp', 'One-time password')}
          wrong={form.error !== undefined}
          describedBy="login-error"
        />
      )}
      {!env.native && <SessionLength days={form.sessionDays ?? longestSession} onChange={change('sessionDays')} />}
      {form.error && (
        <p id="login-error" role="alert" className="tw:text-destructive">
          {form.error}
        </p>
      )}
      <UiKitButton
        id="login-submit"
        size="lg"
        submit
        fullWidth
        loading={form.submitting}
        label={translate('login.submit', 'Sign in')}
      />
      <div className="tw:flex tw:justify-between">
        <TopicLink topic={['password-reset']} href="/password_reset" className={textLink}>
          {translate('login.forgot', 'Forgot password')}
        </TopicLink>
        <TopicLink topic={['signup']} href="/signup" className={textLink}>
          {translate('login.signup', 'Create an account')}
        </TopicLink>
      </div>
      {!env.native && <ProviderButtons />}
    </form>
  )
})

export const LoginScreen = view('account/login-screen', (_props, { subscribe, translate, env }) => {
  if (subscribe('topic')[1] === 'account-deleted') return <AccountDeletedNotice />
  if (env.native && !subscribe('ui-flag-open?', passwordFlag)) return <NativeSessionScreen />
  return (
    <SessionPage>
      {subscribe('continue-at') && (
        <p className="tw:text-muted-foreground">{translate('login.redirect', 'We will redirect you after login')}</p>
      )}
      <CustomConfigNotice />
      <LoginForm />
    </SessionPage>
  )
})

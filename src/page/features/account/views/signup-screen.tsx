import { type FormEvent, useState } from 'react'
import { type AppEvent, type Forms, view } from '#page/core'
import { UiKitButton, UiTextField } from '#page/kit'
import { shortestPassword } from '../signup'
import { UiLegalDisclaimer } from './legal-disclaimer'
import { PasswordStrengthMeter } from './password-strength-meter'
import { SessionPage } from './session-page'
import { TopicLink, textLink } from './topic-link'

/** People neither see nor reach this field; programs that fill in whatever they find do. */
const Honeypot = ({ label, onChange }: { label: string; onChange: (value: string) => void }) => (
  <label aria-hidden="true" className="tw:absolute tw:-left-[9999px]">
    {label}
    <input name="name" tabIndex={-1} autoComplete="off" onChange={({ target }) => onChange(target.value)} />
  </label>
)

const SignupForm = view('editor.components.session/signup-form', (_props, { subscribe, dispatch, translate }) => {
  const [shown, setShown] = useState(false)
  const form = (subscribe('form-state', 'signup') ?? {}) as Partial<Forms['signup']>
  const change = (field: keyof Forms['signup']) => (value: unknown) =>
    dispatch(['set-form-field', { form: 'signup', field, value, sensitive: true }] as AppEvent)
  const submit = (event: FormEvent) => {
    event.preventDefault()
    dispatch(['signup'])
  }
  return (
    <form data-slot="session-form" className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
      <Honeypot label={translate('signup.name', 'Your name')} onChange={change('honeypot')} />
      <UiTextField
        id="email"
        size="lg"
        type="email"
        label={translate('signup.email', 'Email address')}
        autoComplete="email"
        required
        autoFocus
        value={form.email ?? ''}
        onChange={change('email')}
      />
      <UiTextField
        id="password"
        size="lg"
        type={shown ? 'text' : 'password'}
        label={translate('signup.password', 'Password')}
        description={translate('signup.password-hint', 'At least %1 characters', [shortestPassword])}
        autoComplete="new-password"
        required
        minLength={shortestPassword}
        value={form.password ?? ''}
        onChange={change('password')}
        button={{
          icon: shown ? 'phosphor/eye-slash' : 'phosphor/eye',
          tooltip: shown ? translate('signup.hide', 'Hide password') : translate('signup.show', 'Show password'),
          onClick: () => setShown(!shown),
        }}
      />
      <PasswordStrengthMeter id="signup-password-strength" password={form.password ?? ''} known={form.email} />
      {form.error && (
        <p role="alert" className="tw:text-destructive">
          {form.error}
        </p>
      )}
      <UiKitButton
        id="login-submit"
        size="lg"
        submit
        fullWidth
        loading={form.submitting}
        label={translate('signup.submit', 'Create an account')}
      />
    </form>
  )
})

export const SignupScreen = view('editor.components.session/signup', (_props, { subscribe, translate, appId }) => {
  const mailSent = subscribe('form-field', 'signup', 'mailSent') === true
  return (
    <SessionPage
      title={
        appId === 'quorvel'
          ? translate('signup.title-prose', 'Create a free Quorvel account')
          : translate('signup.title', 'Start writing for free')
      }
    >
      {mailSent ? (
        <p role="status">{translate('signup.mail-sent', 'We have sent you an email. Follow its link to go on.')}</p>
      ) : (
        <>
          <SignupForm />
          <UiLegalDisclaimer />
        </>
      )}
      <p className="tw:flex tw:gap-2">
        {translate('signup.have-account', 'Have an account?')}
        <TopicLink topic={['login']} href="/login" className={textLink}>
          {translate('signup.sign-in', 'Sign in')}
        </TopicLink>
      </p>
    </SessionPage>
  )
})

/*
 * Asks a new writer for a name and a password. Both are kept in the `welcome` form state as they
 * are typed, and `submit-account-setup` is sent without them. A hidden field with the account's
 * address lets password managers store the new password under the right user name.
 */
import type { FormEvent } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import { LegalLink, PasswordField, PasswordStrengthMeter } from '#page/features/account'
import { UiKitButton, UiTextField } from '#page/kit'
import { Address, Step } from './step'

/**
 * The sentence is put together from translated pieces around two links, so the space at the end of
 * the first piece matters. It quotes the label of the submit button, and the two have to change
 * together.
 */
const Terms = view('onboarding/terms', (_props, { translate }) => (
  <p className="tw:text-xs tw:text-faint-foreground">
    {translate('welcome.agree', 'By clicking “Agree & Continue” you’re agreeing to our ')}
    <LegalLink url="/terms" label={translate('welcome.terms', 'Terms of Service')} /> {translate('legal.and', 'and')}{' '}
    <LegalLink url="/privacy" label={translate('legal.privacy', 'Privacy Policy')} />.
  </p>
))

/** How others see the writer, and what lets them in next time. */
export const NameStep = view('onboarding/name-step', (_props, { subscribe, dispatch, translate }) => {
  const account = subscribe('current-account')
  const form = (subscribe('form-state', 'welcome') ?? {}) as Partial<Forms['welcome']>
  // The account's name fills the field only while the form has none. A name that was cleared is an
  // empty string, not undefined, so the old one doesn't come back while typing.
  const { name = account?.name ?? '', password = '', errors = [] } = form
  const change = (field: 'name' | 'password') => (value: unknown) => {
    // Editing either field clears the whole list, as the errors belong to both fields together and
    // may no longer hold after the change.
    dispatch(event('set-form-field', { form: 'welcome', field: 'errors', value: [] }))
    dispatch(event('set-form-field', { form: 'welcome', field, value, sensitive: true } as ParamsOf<'set-form-field'>))
  }
  // Spread into both fields, because the list doesn't say which of them is meant. `welcome-errors`
  // is the id of the list below, which is rendered under the same condition, so the reference has
  // a target whenever it is set.
  const wrong = errors.length > 0 ? { 'aria-invalid': true, 'aria-describedby': 'welcome-errors' } : {}
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('submit-account-setup'))
  }
  // The form has `noValidate`, so the browser doesn't stop an empty required field with a message
  // of its own; the errors shown are those in the form state.
  return (
    <Step
      title={
        account?.confirmed
          ? translate('confirm-email.done', 'Email confirmed!')
          : translate('welcome.name-title', "Let's get you set up")
      }
    >
      <form noValidate className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
        {account && <Address email={account.email} />}
        <p className="tw:text-muted-foreground">{translate('welcome.name-text', 'Enter your name and password')}</p>
        <UiTextField
          id="name"
          name="name"
          size="lg"
          label={translate('welcome.name', 'Your name')}
          description={translate('welcome.name-hint', 'It stands on your title pages, and collaborators see it.')}
          autoComplete="name"
          required
          autoFocus
          value={name}
          onFocus={({ target }) => target.select()}
          onChange={change('name')}
          {...wrong}
        />
        <input type="email" autoComplete="username" value={account?.email ?? ''} readOnly hidden />
        <PasswordField
          id="password"
          name="password"
          size="lg"
          label={translate('welcome.password', 'Your password')}
          autoComplete="new-password"
          required
          value={password}
          onChange={change('password')}
          {...wrong}
        />
        <PasswordStrengthMeter id="welcome-password-strength" password={password} known={`${account?.email} ${name}`} />
        {errors.length > 0 && (
          <ul id="welcome-errors" role="alert" className="tw:text-destructive">
            {errors.map((error) => (
              <li key={error}>{error}</li>
            ))}
          </ul>
        )}
        <UiKitButton
          size="lg"
          submit
          fullWidth
          loading={form.busy}
          label={translate('welcome.agree-button', 'Agree & Continue')}
        />
        <Terms />
      </form>
    </Step>
  )
})

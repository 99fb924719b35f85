import type { FormEvent } from 'react'
import { event, type Forms, type ParamsOf, view } from '#page/core'
import { TopicLink, textLink, UiKitButton, UiTextField } from '#page/kit'
import { captchaNeeded } from '../signup'
import { CaptchaWidget } from './captcha-widget'
import { EditionPitch } from './edition-pitch'
import { UiLegalDisclaimer } from './legal-disclaimer'
import { ProviderButtons } from './provider-buttons'
import { SessionPage } from './session-page'

const trapName = 'remark'

/**
 * People neither see nor reach this field; programs that fill in whatever they find do. Browsers and password managers
 * know fields by their names and labels, whatever `autocomplete` says: they have nothing for this one.
 */
const Honeypot = ({ label }: { label: string }) => (
  <label aria-hidden="true" className="tw:absolute tw:-left-[9999px]">
    {label}
    <input name={trapName} tabIndex={-1} autoComplete="off" data-1p-ignore data-lpignore="true" data-bwignore />
  </label>
)

/** What a browser has filled in by itself says nothing about who is there. */
function trapped(form: HTMLFormElement): string {
  const { value } = form.elements.namedItem(trapName) as HTMLInputElement
  return form.querySelector(`[name=${trapName}]:is(:autofill, :-webkit-autofill)`) ? '' : value
}

const SignupForm = view('account/signup-form', (_props, context) => {
  const { subscribe, dispatch, translate, env } = context
  const form = (subscribe('form-state', 'signup') ?? {}) as Partial<Forms['signup']>
  const { friend_of: friend, via: referral } = subscribe('start-params')
  const via = form.via ?? referral
  const asksForProof = captchaNeeded(env)
  const change = (field: keyof Forms['signup']) => (value: unknown) =>
    dispatch(event('set-form-field', { form: 'signup', field, value, sensitive: true } as ParamsOf<'set-form-field'>))
  const submit = (formEvent: FormEvent<HTMLFormElement>) => {
    formEvent.preventDefault()
    change('honeypot')(trapped(formEvent.currentTarget))
    dispatch(event('signup'))
  }
  return (
    <form data-slot="session-form" className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
      {form.error && (
        <p role="alert" className="tw:text-destructive">
          {form.error}
        </p>
      )}
      <Honeypot label={translate('signup.remark', 'Leave this empty')} />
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
      {asksForProof && <CaptchaWidget key={form.tries ?? 0} />}
      {friend !== undefined && <p>{translate('signup.friend', 'You are signing up through a friend!')}</p>}
      {via !== undefined && <p className="tw:text-muted-foreground">{translate('signup.via', 'Via %1', [via])}</p>}
      <UiKitButton
        id="login-submit"
        size="lg"
        submit
        fullWidth
        loading={form.submitting}
        disabled={asksForProof && !form.captchaToken}
        label={translate('signup.submit', 'Create an account')}
      />
      <ProviderButtons signUp />
    </form>
  )
})

const InvitedOnly = view('account/invited-only', (_props, { translate }) => (
  <p>
    {translate(
      'signup.invited-only',
      'Only people whom a team has invited can sign up here, by the link of their invitation, and those whom the owner of this server has named.',
    )}
  </p>
))

export const SignupScreen = view('account/signup-screen', (_props, { subscribe, translate, appId, env }) => {
  const mailSent = subscribe('form-field', 'signup', 'mailSent') === true
  const isClosed = env.invitedOnly && subscribe('form-field', 'signup', 'invitationToken') === undefined
  return (
    <SessionPage
      title={
        isClosed
          ? translate('signup.title-invited', 'Sign up by invitation')
          : appId === 'quorvel'
            ? translate('signup.title-prose', 'Create a free Quorvel account')
            : translate('signup.title', 'Start writing for free')
      }
    >
      {mailSent ? (
        <p role="status">{translate('signup.mail-sent', 'We have sent you an email. Follow its link to go on.')}</p>
      ) : (
        <>
          {isClosed ? <InvitedOnly /> : <EditionPitch />}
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

/*
 * Confirms the address of an account by the token from an email. Normally it shows a field for the
 * token; once the form state holds an address and no error, it asks instead whether that address
 * is the visitor's own. Both ways send `confirm-email` and show the progress of the request with
 * that name.
 */
import type { FormEvent } from 'react'
import { strangeLettersIn } from '#domain/mail-address'
import { event, type Forms, view } from '#page/core'
import { MailNote } from '#page/features/account'
import { UiKitButton, UiTextField } from '#page/kit'
import { Address, Step } from './step'

/** This browser didn't begin the account. */
const OwnerStep = view<{ address: string }>('onboarding/owner-step', ({ address }, { subscribe, translate }) => {
  // Lookalike letters can make a foreign address pass for one's own, so the letters found are
  // shown one by one, with spaces between them. An empty list leaves the warning out.
  const strange = strangeLettersIn(address)
  return (
    <Step title={translate('confirm.is-this-you', 'Is this you?')}>
      <Address email={address} />
      {strange.length > 0 && (
        <p className="tw:text-destructive">
          {translate('confirm.strange-letters', 'Look closely: it has letters that aren’t Latin, %1.', [
            strange.join(' '),
          ])}
        </p>
      )}
      <p className="tw:text-muted-foreground">
        {translate(
          'confirm.whose',
          'This link opens the account of this address. If the address isn’t yours, leave: whoever it belongs to could read what you write.',
        )}
      </p>
      <UiKitButton
        size="lg"
        fullWidth
        loading={subscribe('request-state', 'confirm-email')?.loading}
        label={translate('confirm.is-mine', 'Yes, this is my address')}
        event={event('confirm-email', { isMine: true })}
      />
      <UiKitButton
        size="lg"
        variant="outline"
        fullWidth
        label={translate('confirm.is-not-mine', 'No, leave')}
        event={event('leave-confirmation')}
      />
    </Step>
  )
})

/** Takes the token of the email that every new account gets. */
export const ConfirmationStep = view('onboarding/confirmation-step', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // The form state may be absent or only partly filled, hence the empty object and the `Partial`
  // type; `token` then starts as an empty string, which keeps the field controlled.
  const form = (subscribe('form-state', 'confirm-email') ?? {}) as Partial<Forms['confirm-email']>
  const { token = '', error, address } = form
  const account = subscribe('current-account')
  const { loading } = subscribe('request-state', 'confirm-email') ?? {}
  // The browser would reload the page on submit without `preventDefault`. The event carries no
  // token, since each change of the field has already put it into the `confirm-email` form state.
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('confirm-email', {}))
  }
  // An error wins over a known address: the visitor gets back to the token field, where the error
  // is shown, instead of being asked about the address again.
  if (address && !error) return <OwnerStep address={address} />
  // Leaving this step goes on to the next one while the account is incomplete. For a complete
  // account `skipEvent` is undefined, and `Step` falls back to finishing with the desk. Without an
  // account neither that link nor the two links at the bottom appear.
  return (
    <Step
      title={translate('confirm.title', 'Please confirm your email')}
      skipEvent={account?.complete ? undefined : event('next-onboarding-step')}
    >
      <form data-slot="welcome-confirmation" className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
        <p id="welcome-confirmation-help" className="tw:text-muted-foreground">
          {translate('confirm.help', 'Enter the four words that we sent to')}{' '}
          <b className="tw:font-medium tw:text-foreground">
            {account?.email ?? translate('confirm.your-address', 'your email address')}
          </b>
        </p>
        <UiTextField
          id="welcome-confirmation-token"
          name="token"
          size="lg"
          aria-label={translate('confirm.token', 'Confirmation token')}
          aria-describedby="welcome-confirmation-help"
          placeholder={translate('confirm.example', 'four-words-with-hyphens')}
          autoComplete="off"
          required
          autoFocus
          value={token}
          onChange={(value) =>
            dispatch(
              event('set-form-field', {
                form: 'confirm-email',
                field: 'token',
                value: String(value ?? ''),
                sensitive: true,
              }),
            )
          }
          error={error}
        />
        <UiKitButton size="lg" submit fullWidth loading={loading} label={translate('confirm.submit', 'Confirm')} />
        <MailNote />
      </form>
      {account && (
        <div className="tw:flex tw:gap-5">
          <UiKitButton
            variant="link"
            label={translate('confirm.done-already', 'I already confirmed it')}
            event={event('check-confirmation')}
          />
          <UiKitButton
            variant="link"
            label={translate('confirm.resend', 'Send another email')}
            loading={subscribe('request-state', 'resend-confirmation')?.loading}
            event={event('resend-confirmation')}
          />
        </div>
      )}
    </Step>
  )
})

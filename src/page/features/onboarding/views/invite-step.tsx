/*
 * Collects the addresses of people to invite, one field per address, from one up to
 * `mostInvitations`. The list lives in the `welcome` form state: every edit, added row or removed
 * row replaces it as a whole, and submitting sends `invite-and-start` without parameters. Errors
 * come back by place and appear at the field with the same index.
 */
import type { FormEvent } from 'react'
import { event, type Forms, view } from '#page/core'
import { FieldError, UiKitButton, UiTextField } from '#page/kit'
import { mostInvitations } from '../invite-emails'
import { Step } from './step'

export const InviteStep = view('onboarding/invite-step', (_props, { subscribe, dispatch, translate }) => {
  const form = (subscribe('form-state', 'welcome') ?? {}) as Partial<Forms['welcome']>
  // With nothing in the form yet there is one empty row, so that a field is there to type in.
  const { emails = [''], emailErrors = {}, error, busy } = form
  // Callers pass a new array made by `with`, `toSpliced` or a spread, so the array in the form
  // state is never changed in place.
  const change = (value: readonly string[]) =>
    dispatch(event('set-form-field', { form: 'welcome', field: 'emails', value }))
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    dispatch(event('invite-and-start'))
  }
  const label = translate('welcome.email', 'Email address')
  // Rows are keyed by place, so adding one mounts only the new field, and its `autoFocus` moves
  // the caret there.
  return (
    <Step title={translate('welcome.invite-title', 'Who writes with you?')}>
      <form noValidate className="tw:flex tw:flex-col tw:gap-3" onSubmit={submit}>
        {emails.map((email, place) => (
          <UiTextField
            key={place}
            id={`welcome-invite-${place}`}
            type="email"
            size="lg"
            {...(place === 0 ? { label } : { 'aria-label': `${label} ${place + 1}` })}
            placeholder="samuel@example.org"
            autoComplete="off"
            autoFocus
            value={email}
            error={emailErrors[place]}
            onChange={(value) => change(emails.with(place, String(value ?? '')))}
            {...(emails.length > 1 && {
              button: {
                icon: 'phosphor/x' as const,
                tooltip: translate('welcome.remove-email', 'Remove email address %1', [place + 1]),
                // Offered only with two or more rows, so at least one is left: removing place 0 of
                // two keeps the second, which then becomes place 0.
                onClick: () => change(emails.toSpliced(place, 1)),
              },
            })}
          />
        ))}
        {emails.length < mostInvitations && (
          <UiKitButton
            variant="link"
            className="tw:self-start"
            icon="phosphor/plus"
            label={translate('welcome.add-email', 'Add another')}
            onClick={() => change([...emails, ''])}
          />
        )}
        <FieldError>{error}</FieldError>
        <UiKitButton
          size="lg"
          submit
          fullWidth
          loading={busy}
          label={translate('welcome.invite', 'Invite & continue')}
        />
        <p className="tw:text-xs tw:text-faint-foreground">
          {translate('welcome.invite-later', 'You can invite more people later from Share.')}
        </p>
      </form>
    </Step>
  )
})

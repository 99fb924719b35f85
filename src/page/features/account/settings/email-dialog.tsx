/*
 * Changes the address of an account in two steps within one dialog, using the change-email form.
 * The first step sends the typed address with send-email-code; when that succeeds, the form gets
 * sent and the same view asks for the code, which confirm-email-code submits. Both steps share one
 * form element, one submit handler and one error field. Success or cancelling clears the form,
 * which also removes open and so closes the dialog.
 */
import type { FormEvent } from 'react'
import { type AppEvent, event, type Forms, view } from '#page/core'
import { ModalHost, UiDialogContent, UiKitButton, UiTextField } from '#page/kit'

const form = 'change-email'
const close: AppEvent = event('clear-form', { form })

const EmailForm = view('account/email-form', (_props, { subscribe, dispatch, translate }) => {
  // The flag sent is the step: it selects the title, the field, the button and the event. Defaults
  // keep the inputs controlled before anything is typed and after the form is cleared.
  const { email = '', code = '', error, sent } = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  const current = subscribe('current-account')?.email
  // Kept apart from loading because the resend button follows the sending of a code alone, whereas
  // the main button is busy during either request.
  const sending = subscribe('request-state', 'send-email-code')?.loading
  const loading = sending || subscribe('request-state', 'confirm-email-code')?.loading
  // Takes the browser's submit, whether from the button or from Enter in the field, and stops the
  // page from reloading.
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    // A second submit during a running request is dropped. The empty object carries no resend, so
    // the handler takes the address from the form; the resend link passes true and prefers the
    // pending address.
    if (!loading) dispatch(sent ? event('confirm-email-code') : event('send-email-code', {}))
  }
  // The form encloses the whole dialog content so that the button marked submit lies inside it.
  // With noValidate the browser's own email check stays silent, and errors appear in the field
  // through error instead. The button needs more than spaces in the field of the current step.
  return (
    <form noValidate className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId="change-email-title"
        title={
          sent ? translate('email.confirm', 'Confirm your new email') : translate('email.title', 'Change email address')
        }
        description={
          sent
            ? translate('email.sent', 'A confirmation code was sent to %1.', [email])
            : translate('email.text', 'We’ll send a confirmation code to your new address.')
        }
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          {
            label: sent ? translate('email.back', 'Back to profile') : translate('email.cancel', 'Cancel'),
            event: close,
          },
          {
            submit: true,
            loading,
            disabled: !(sent ? code : email).trim(),
            label: sent
              ? translate('email.confirm-button', 'Confirm email')
              : translate('email.send', 'Send confirmation code'),
          },
        ]}
      >
        <p>
          <span className="tw:block tw:text-xs tw:text-faint-foreground">
            {translate('email.current', 'Current email')}
          </span>
          {current}
        </p>
        {sent ? (
          <>
            <UiTextField
              key="code"
              label={translate('email.code', 'Confirmation code')}
              description={translate('email.code-hint', 'Codes expire after 10 minutes. Use the most recent code.')}
              autoComplete="one-time-code"
              inputMode="numeric"
              autoFocus
              value={code}
              error={error}
              onChange={(value) => dispatch(event('set-form-field', { form, field: 'code', value, sensitive: true }))}
            />
            <UiKitButton
              variant="link"
              className="tw:self-start"
              label={translate('email.resend', 'Resend code')}
              loading={sending}
              event={event('send-email-code', { resend: true })}
            />
          </>
        ) : (
          <UiTextField
            key="email"
            type="email"
            label={translate('email.new', 'New email address')}
            description={translate('email.new-hint', 'Your current email stays active until you confirm the new one.')}
            autoComplete="email"
            autoFocus
            value={email}
            error={error}
            onChange={(value) => dispatch(event('set-form-field', { form, field: 'email', value }))}
          />
        )}
      </UiDialogContent>
    </form>
  )
})

/** First the new address, then the code that was sent there. */
export const EmailDialog = view('account/email-dialog', (_props, { subscribe }) => (
  <ModalHost
    open={subscribe('form-field', form, 'open') === true}
    closeEvent={close}
    aria-labelledby="change-email-title"
  >
    <EmailForm />
  </ModalHost>
))

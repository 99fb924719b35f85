/*
 * Shows the set-up of two-factor authentication in a modal with two steps, first the reset code to
 * write down, then the QR code with a field for the one-time password. Which step is drawn follows
 * from the two-factor form in the state and from whether the confirming request is running; the
 * views keep no state of their own. Typing dispatches an event, and the handler writes the tidied
 * code back into the form, from where it returns to the field.
 */
import { type AppEvent, event, type Forms, type ParamsOf, view } from '#page/core'
import { LoadingDots, ModalHost, UiAlert, UiCopyButton, UiDialogContent, UiTextField } from '#page/kit'

/**
 * Kept as a literal, so that typeof form can pick the matching entry of Forms.
 */
const form = 'two-factor'
/**
 * Cancel and the modal's own closing share this event. It clears the whole form, codes included,
 * so a later set-up begins again at the reset code.
 */
const close: AppEvent = event('clear-form', { form })
const titleId = 'two-factor-title'

const ResetCode = view<{ code: string }>('account/reset-code', ({ code }, context) => {
  const { translate } = context
  return (
    <>
      <p>
        {translate(
          'two-factor.save-reset-code',
          'Save the reset code below. You can use it in Password & Security to remove two-factor authentication, or send it to customer support if you lose access to your account.',
        )}
      </p>
      <UiAlert
        variant="warn"
        icon="phosphor/warning"
        label={translate(
          'two-factor.write-down',
          'Make sure you write it down – if you lose this token phrase, you may lose access to your account.',
        )}
      />
      <p className="tw:flex tw:items-center tw:gap-2">
        <output className="tw:written tw:flex-1 tw:text-base tw:select-all">{code}</output>
        <UiCopyButton text={code} />
      </p>
    </>
  )
})

/**
 * There is no button to send: each change is dispatched, and the handler decides when the code is
 * complete. The QR code has to be the bare base64 text of a PNG, as the data prefix is added here.
 */
const Scan = view<{ qrCode: string; code: string }>('account/scan', (props, context) => {
  const { dispatch, translate } = context
  return (
    <>
      <img
        className="tw:mx-auto tw:size-48 tw:rounded-sheet"
        src={`data:image/png;base64, ${props.qrCode}`}
        alt="OTP QR Code"
      />
      <p>
        {translate(
          'two-factor.scan',
          'Scan the QR to generate a confirmation one-time password in your authenticator app',
        )}
      </p>
      <UiTextField
        id="otp-setup-input"
        name="otp-setup-input"
        label={translate('two-factor.code', 'One-time password')}
        description={translate(
          'two-factor.code-hint',
          'Type the password in the box to complete the 2FA setup process',
        )}
        inputMode="numeric"
        autoComplete="one-time-code"
        autoFocus
        value={props.code}
        onChange={(code) => dispatch(event('type-two-factor-code', { code: String(code ?? '') }))}
      />
    </>
  )
})

/** First the way out, should the authenticator app be lost; then the app. */
export const TwoFactorDialog = view('account/two-factor-dialog', (_props, { subscribe, translate }) => {
  // The form may not exist yet, hence the Partial type and the empty defaults below. A missing
  // written counts as not yet confirmed.
  const state = (subscribe('form-state', form) ?? {}) as Partial<Forms[typeof form]>
  const { qrCode = '', resetCode = '', written, code = '' } = state
  // A running check takes precedence over both steps and replaces the field with dots. After a
  // refusal, the field is mounted anew with an emptied code and takes the focus again.
  const confirming = subscribe('request-state', 'confirm-two-factor')?.loading
  // The confirming button sets written, which swaps the reset code for the QR code and removes the
  // button itself, since the entry then becomes false.
  return (
    <ModalHost open={subscribe('form-field', form, 'open') === true} closeEvent={close} aria-labelledby={titleId}>
      <UiDialogContent
        titleId={titleId}
        title={translate('security.two-factor', 'Two-factor authentication')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('two-factor.cancel', 'Cancel'), event: close, variant: 'outline' },
          !written && {
            label: translate('two-factor.written-down', 'I confirm that I wrote down the reset token above'),
            event: event('set-form-field', { form, field: 'written', value: true } as ParamsOf<'set-form-field'>),
          },
        ]}
      >
        {confirming ? (
          <LoadingDots size={24} label={translate('two-factor.confirming', 'Checking the code')} />
        ) : written ? (
          <Scan qrCode={qrCode} code={code} />
        ) : (
          <ResetCode code={resetCode} />
        )}
      </UiDialogContent>
    </ModalHost>
  )
})

/*
 * Shows a dashboard notice to a signed-in account whose address isn't confirmed yet. Its button
 * only switches to the `welcome` topic; the confirming itself happens there.
 */
import { event, view } from '#page/core'
import { UiAlert, UiKitButton } from '#page/kit'

/** Whoever left that mail for later would wait in vain for invitations. */
export const ConfirmReminder = view('onboarding/confirm-reminder', (_props, { subscribe, translate }) => {
  const account = subscribe('current-account')
  // Guests are left out even when unconfirmed, and nothing appears while there is no current
  // account.
  if (!account || account.confirmed || account.guest) return null
  return (
    <UiAlert
      role="status"
      className="tw:mt-6 tw:items-center"
      icon="phosphor/envelope-simple"
      label={
        <span className="tw:wrap-anywhere">
          {translate('confirm.reminder', 'Invitations reach you once %1 is confirmed.', [account.email])}
        </span>
      }
      action={
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('confirm.submit', 'Confirm')}
          event={event('switch-topic', { topic: ['welcome'] })}
        />
      }
    />
  )
})

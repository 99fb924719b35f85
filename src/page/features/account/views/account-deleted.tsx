import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { SessionPage } from './session-page'

export const AccountDeletedNotice = view('account/account-deleted-notice', (_props, { translate }) => (
  <SessionPage title={translate('account-deleted.title', 'Your account has been deleted')}>
    <p className="tw:text-muted-foreground">
      {translate(
        'account-deleted.text',
        "You've been signed out on all devices. Your account and deleted work cannot be restored.",
      )}
    </p>
    <UiKitButton size="lg" label={translate('account-deleted.done', 'Done')} event={event('account-deletion-seen')} />
  </SessionPage>
))

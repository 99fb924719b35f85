/*
 * Draws the settings page for the account as a whole. The level is read and written with an
 * undefined scope, which levelsOf turns into the account's own setting. Choosing custom opens the
 * matrix of kinds for the same scope, and the mail settings follow below for those who can get
 * mail.
 */
import { view } from '#page/core'
import { MailSettings } from '#page/features/account'
import { SettingsRow, UiSelect } from '#page/kit'
import { chooseLevel, KindMatrix, type Level } from './levels'

/** What one hears of: at the bell, for all documents that have no settings of their own, and by mail. */
export const NotificationsPage = view('notifications/notifications-page', (_props, context) => {
  const { subscribe, translate } = context
  const account = subscribe('current-account')
  // An account that has never chosen hears of everything; a cleared selection is stored as all
  // too.
  const { level = 'all' } = subscribe('notification-levels', undefined)
  const label = translate('notifications.activity', 'Activity notifications')
  // Falsy until the account is loaded, so neither the introduction nor the mail settings show up
  // early. Guests and the prose edition go without both; an educational account loses only the
  // introduction.
  const getsMail = account && !account.guest && !subscribe('prose-edition?')
  return (
    <>
      {getsMail && !account.educational && (
        <p className="tw:pb-2 tw:text-muted-foreground">
          {translate('notifications.about', 'Choose how you hear about activity, your writing, and Velmora.')}
        </p>
      )}
      <SettingsRow
        label={label}
        description={translate('notifications.activity-hint', 'Choose which updates you receive while using the app.')}
      >
        <UiSelect<Level>
          aria-label={label}
          value={level}
          onChange={(next) => chooseLevel(context, undefined, next ?? 'all')}
          options={[
            { value: 'all', label: translate('notifications.level-all', 'All activity') },
            { value: 'mentions-and-replies', label: translate('notifications.level-mentions', 'Mentions and replies') },
            { value: 'custom', label: translate('notifications.level-custom', 'Custom') },
            { value: 'none', label: translate('notifications.level-none', 'None') },
          ]}
        />
      </SettingsRow>
      {level === 'custom' && <KindMatrix scope={undefined} />}
      {getsMail && (
        <div className="tw:mt-4 tw:border-t tw:border-border tw:pt-4">
          <MailSettings />
        </div>
      )}
    </>
  )
})

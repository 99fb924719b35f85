import { view } from '#page/core'
import { SettingsRow, UiSelect } from '#page/kit'
import { chooseLevel, KindMatrix, type Level } from './levels'

/** For all documents that have no settings of their own. */
export const NotificationsPage = view('editor.components.notifications/account-page', (_props, context) => {
  const { subscribe, translate } = context
  const { level = 'all' } = subscribe('notification-levels', undefined)
  const label = translate('notifications.activity', 'Activity notifications')
  return (
    <>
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
    </>
  )
})

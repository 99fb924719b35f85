/*
 * Shows the dialog for the notification settings of a single document. It takes the document from
 * the scope in its info, reads that document's levels and falls back on the account's level where
 * the document has none. A choice goes through chooseLevel and is stored for this document only,
 * and under custom the matrix of kinds appears as well. The link at the bottom asks for the
 * settings again with an undefined scope, which stands for the account.
 */
import { documentTitle } from '#domain/document'
import { event, type ViewContext, view } from '#page/core'
import { UiDetailsDialog, UiKitButton, UiRadioGroup } from '#page/kit'
import type { NotificationScope } from '../types'
import { chooseLevel, KindMatrix, type Level } from './levels'

/**
 * Gives the word for the kind of document and then its name, in the order in which the dialog
 * takes them apart. The name is undefined as long as the record isn't loaded.
 */
function named({ subscribe, translate }: ViewContext, { kind, id }: NonNullable<NotificationScope>) {
  if (kind === 'projects') return [translate('share.project', 'Project'), subscribe('project-by-id', id)?.name]
  if (kind === 'drafts') return [translate('share.draft', 'Draft'), subscribe('draft-info', id)?.name]
  // The id isn't used here: a scope of kind scripts is taken to mean the script that is open,
  // which is how notification-document makes it.
  const script = subscribe('current-script')
  return [translate('share.script', 'Script'), script && documentTitle(script, { translate })]
}

/** What the writer hears of one project, script or copy. */
export const DocumentSettings = view<{ info: { scope: NotificationScope } }>(
  'notifications/document-settings',
  ({ info: { scope } }, context) => {
    const { subscribe, translate } = context
    // An undefined scope means the account, which has its settings elsewhere, so there is nothing
    // to draw.
    if (!scope) return null
    const { level } = subscribe('notification-levels', scope)
    // What applies as long as the document has no level of its own. With none for the account and
    // nothing for the document, the dialog shows none as chosen; picking all then stores it for
    // the document and leaves the account at none.
    const usual = subscribe('notification-levels', undefined).level ?? 'all'
    const [kind = '', name = ''] = named(context, scope)
    return (
      <UiDetailsDialog
        title={translate('notifications.of', '%1 Notifications', [kind])}
        subtitle={translate('notifications.for', 'Settings for ‘%1’', [name])}
      >
        <UiRadioGroup
          aria-label={translate('notifications.enabled', 'Enabled Notifications')}
          value={level ?? usual}
          onChange={(next) => chooseLevel(context, scope, next as Level)}
          items={[
            {
              value: 'all',
              label: translate('notifications.all', 'All'),
              description: translate(
                'notifications.all-hint',
                "Receive all notifications in real time while you're using the app",
              ),
            },
            {
              value: 'mentions-and-replies',
              label: translate('notifications.mentions', 'Only mentions and replies'),
              description: translate(
                'notifications.mentions-hint',
                'Get notified only when someone @mentions you or replies to one of your comments',
              ),
            },
            {
              value: 'custom',
              label: translate('notifications.level-custom', 'Custom'),
              description: translate('notifications.custom-hint', 'Choose which notifications you want to receive'),
            },
            {
              value: 'none',
              label: translate('notifications.level-none', 'None'),
              description: translate('notifications.none-hint', 'Disable notifications'),
            },
          ]}
        />
        {(level ?? usual) === 'custom' && <KindMatrix scope={scope} />}
        <UiKitButton
          variant="link"
          className="tw:mt-4"
          label={translate('notifications.account-settings', 'Open account settings...')}
          event={event('open-notification-settings', { scope: undefined })}
        />
      </UiDetailsDialog>
    )
  },
)

/*
 * Shows a warning as long as the user setting 'scriptsArchivedBanner' is set. Dismissing saves
 * false there, and the subscription then takes the banner away. Showing the archive leaves the
 * setting as it is, so the banner stays until it is dismissed.
 */
import { event, saveSetting, setting, view } from '#page/core'
import { UiAlert, UiKitButton } from '#page/kit'

/** Says where scripts went that nobody had opened for long, until the writer has read it. */
export const ArchivedBanner = view('desk/archived-banner', (_props, { subscribe, translate }) => {
  if (!subscribe('user-setting', setting('scriptsArchivedBanner'))) return null
  // The archive button sends two events: one goes to the documents section of the desk, the other
  // picks the archived tab for that same section.
  return (
    <UiAlert
      className="tw:mt-4"
      variant="warn"
      icon="phosphor/warning"
      label={translate('desk.archived-banner', 'Some of your scripts have been archived due to inactivity.')}
      action={
        <span className="tw:flex tw:gap-2">
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('desk.dismiss', 'Dismiss this message')}
            event={saveSetting(setting('scriptsArchivedBanner'), false)}
          />
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('desk.show-archive', 'Show Archive')}
            event={[
              event('switch-topic', { topic: ['desk', 'documents'] }),
              event('set-desk-tab', { section: 'documents', tab: 'archived' }),
            ]}
          />
        </span>
      }
    />
  )
})

/*
 * Renders the settings for AI features: a notice about shared data above one switch, whose state
 * is read from the user setting tableReads and written back there by an event. A setting nobody
 * has touched counts as on, since only an explicit false turns the switch off.
 */
import { event, view } from '#page/core'
import { SettingsRow, UiAlert, UiSwitch } from '#page/kit'

const id = 'setting-table-reads'

/** What the application does by itself, and who wants it. */
export const AiPreferences = view('table-read/ai-preferences', (_props, { subscribe, dispatch, translate }) => (
  <div className="tw:grid tw:gap-4">
    <UiAlert
      icon="phosphor/info"
      title={translate('settings.ai-features', 'AI features')}
      label={translate(
        'settings.ai-data',
        'By default, no data will be shared with third parties – only when using the features data is sent. Your data will not be used to train AI models.',
      )}
    />
    <SettingsRow label={translate('settings.table-reads', 'Table reads')} htmlFor={id}>
      <UiSwitch
        id={id}
        checked={subscribe('user-setting', ['tableReads']) !== false}
        onChange={(value) => dispatch(event('set-user-setting', { path: ['tableReads'], value }))}
      />
    </SettingsRow>
  </div>
))

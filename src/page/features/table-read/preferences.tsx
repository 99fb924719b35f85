import { event, view } from '#page/core'
import { SettingsRow, UiSwitch } from '#page/kit'

const id = 'setting-table-reads'

/** What the application does by itself, and who wants it. */
export const AiPreferences = view('table-read/ai-preferences', (_props, { subscribe, dispatch, translate }) => (
  <SettingsRow label={translate('settings.table-reads', 'Table reads')} htmlFor={id}>
    <UiSwitch
      id={id}
      checked={subscribe('user-setting', ['tableReads']) !== false}
      onChange={(value) => dispatch(event('set-user-setting', { path: ['tableReads'], value }))}
    />
  </SettingsRow>
))

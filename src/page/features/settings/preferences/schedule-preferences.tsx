import { wholeSettings } from '#domain/schedule'
import { event, view } from '#page/core'
import { SettingsRow, UiSelect } from '#page/kit'
import { Theme } from './preferences-page'

/** Whoever looks at a schedule writes in no script: what is left is the light, and the weather of its days. */
export const SchedulePreferences = view(
  'settings/schedule-preferences',
  (_props, { subscribe, dispatch, translate }) => {
    const document = subscribe('document')
    const { unitSystem = 'metric' } = document ? wholeSettings(document) : {}
    return (
      <>
        <Theme />
        <SettingsRow label={translate('settings.temperature', 'Temperature')} htmlFor="setting-temperature">
          <UiSelect
            id="setting-temperature"
            value={unitSystem}
            disabled={!subscribe('can-edit-topic?')}
            options={[
              { value: 'metric', label: translate('settings.celsius', 'Celsius (°C)') },
              { value: 'imperial', label: translate('settings.fahrenheit', 'Fahrenheit (°F)') },
            ]}
            onChange={(value) =>
              value &&
              dispatch(event('set-schedule-setting', { field: 'unitSystem', value: value as typeof unitSystem }))
            }
          />
        </SettingsRow>
      </>
    )
  },
)

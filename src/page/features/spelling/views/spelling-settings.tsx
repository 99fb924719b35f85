/*
 * Shows the spelling part of the settings: a switch and up to two language choices. Each control
 * reads its value from a subscription and sends an event on change, so nothing is kept in the
 * component. The handlers of those events save the setting and ask for a new check.
 */
import { spellingLanguages } from '#domain/spelling'
import { event, setting, view } from '#page/core'
import { SettingsRow, SwitchRow, UiAlert, UiSelect } from '#page/kit'
import { languageName } from '../language-name'

/**
 * Built once when the module loads and used by both language choices.
 */
const options = spellingLanguages.map((value) => ({ value, label: languageName(value) }))

/** Whether misspelled words are underlined, and in which language words are checked. */
export const SpellingSettings = view('spelling/spelling-settings', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const label = translate('settings.spellcheck', 'Spellcheck')
  const ofAll = translate('settings.spelling-language', 'Default Language')
  const ofScript = translate('settings.script-language', 'Script Language')
  // The notice replaces the switch and the choices until a result comes in and clears unavailable.
  if (subscribe('spelling-state')?.unavailable)
    return (
      <UiAlert
        icon="phosphor/info"
        label={translate('settings.no-spellcheck', 'Spellcheck is unavailable. Restart Velmora to try again.')}
      />
    )
  // The script's row needs an open script, and shows the default language where that script has
  // none of its own. A language change without a value sends nothing.
  return (
    <section className="tw:border-t tw:border-border tw:pt-4">
      <SwitchRow
        label={label}
        checked={subscribe('user-setting', setting('spellcheck', 'disabled')) !== true}
        onChange={(on) => dispatch(event('toggle-spellcheck', { on }))}
      />
      <SettingsRow label={ofAll} htmlFor="setting-spelling-language">
        <UiSelect
          id="setting-spelling-language"
          value={subscribe('default-spelling-language')}
          options={options}
          onChange={(language) => language && dispatch(event('set-spellcheck-language', { language }))}
        />
      </SettingsRow>
      {subscribe('current-script-id') && (
        <SettingsRow label={ofScript} htmlFor="setting-script-language">
          <UiSelect
            id="setting-script-language"
            value={subscribe('spelling-language')}
            options={options}
            onChange={(language) => language && dispatch(event('set-script-language', { language }))}
          />
        </SettingsRow>
      )}
    </section>
  )
})

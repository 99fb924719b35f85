import { saveSetting, setting, type ViewContext, view } from '#page/core'
import { SettingsRow, UiAlert, UiSwitch } from '#page/kit'

interface SwitchProps {
  /** Named by what it switches. */
  id: 'aiTools' | 'imageGeneration' | 'tableReads'
  label: string
  description?: string | undefined
}

/** On, unless somebody has switched it off. */
const Switch = view<SwitchProps>('assistant/switch', ({ id, label, description }, { subscribe, dispatch }) => (
  <SettingsRow label={label} description={description} htmlFor={`setting-${id}`}>
    <UiSwitch
      id={`setting-${id}`}
      checked={subscribe('user-setting', setting(id)) !== false}
      onChange={(value) => dispatch(saveSetting(setting(id), value))}
    />
  </SettingsRow>
))

/** What leaves this server when somebody asks the assistant, and where it goes. */
function destination({ subscribe, translate }: ViewContext): string | undefined {
  const about = subscribe('ai-model')
  if (!about) return undefined
  const { model, host } = about
  if (!model) return translate('assistant.no-model', 'No AI model is set up on this server.')
  return host
    ? translate(
        'assistant.sent-away',
        'What you ask, and the text it is about, is sent to %1, where the AI model “%2” runs.',
        [host, model],
      )
    : translate(
        'assistant.stays-here',
        'What you ask, and the text it is about, is read by the AI model “%1”, which runs on this server’s own machine.',
        [model],
      )
}

/** What the application does by itself, and who wants it. */
export const AiPreferences = view('assistant/ai-preferences', (_props, context) => {
  const { subscribe, translate } = context
  const isProse = subscribe('prose-edition?')
  return (
    <div className="tw:grid tw:gap-4">
      <UiAlert
        icon="phosphor/info"
        title={translate('settings.ai-features', 'AI features')}
        label={translate(
          'settings.ai-data',
          'By default, no data will be shared with third parties – only when using the features data is sent. What becomes of it there, the terms of the AI model’s provider say.',
        )}
      />
      <Switch
        id="aiTools"
        label={
          isProse
            ? translate('settings.ai-tools', 'AI Tools')
            : translate('settings.ai-assistant', 'AI research assistant')
        }
        description={destination(context)}
      />
      {!isProse && <Switch id="tableReads" label={translate('settings.table-reads', 'Table reads')} />}
      {!isProse && (
        <div id="settings-image-generation">
          <Switch id="imageGeneration" label={translate('settings.image-generation', 'Image generation')} />
        </div>
      )}
    </div>
  )
})

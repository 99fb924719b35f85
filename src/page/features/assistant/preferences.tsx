/*
 * Draws the switches for the AI features and tells, below the main one, where the text goes when
 * they are used. That sentence is worked out from what `ai-model` reports about the model and its
 * host. The prose edition shows the main switch under another name and leaves the other two out.
 */
import { setting, type ViewContext, view } from '#page/core'
import { SettingSwitch, UiAlert } from '#page/kit'

/** What leaves this server when somebody asks the assistant, and where it goes. */
function destination({ subscribe, translate }: ViewContext): string | undefined {
  // Until this is known the switch has no description, which is different from knowing that no
  // model is set up.
  const about = subscribe('ai-model')
  if (!about) return undefined
  // The model is checked before the host, as both later sentences name it. A host means that the
  // text is sent away; without one the model counts as running on this server.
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
  // The whole context is kept, because `destination` subscribes and translates on its own behalf.
  const { subscribe, translate } = context
  // Changes only the label of the first switch: in both editions it writes the same setting,
  // `aiTools`.
  const isProse = subscribe('prose-edition?')
  return (
    <div className="tw:grid tw:gap-1">
      <UiAlert
        className="tw:mb-3"
        icon="phosphor/info"
        title={translate('settings.ai-features', 'AI features')}
        label={translate(
          'settings.ai-data',
          'By default, no data will be shared with third parties – only when using the features data is sent. What becomes of it there, the terms of the AI model’s provider say.',
        )}
      />
      <SettingSwitch
        setting={setting('aiTools')}
        usuallyOn
        label={
          isProse
            ? translate('settings.ai-tools', 'AI Tools')
            : translate('settings.ai-assistant', 'AI research assistant')
        }
        description={destination(context)}
      />
      {!isProse && (
        <SettingSwitch
          setting={setting('tableReads')}
          usuallyOn
          label={translate('settings.table-reads', 'Table reads')}
        />
      )}
      {!isProse && (
        <div id="settings-image-generation">
          <SettingSwitch
            setting={setting('imageGeneration')}
            usuallyOn
            label={translate('settings.image-generation', 'Image generation')}
          />
        </div>
      )}
    </div>
  )
})

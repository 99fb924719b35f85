/*
 * Starts or stops the sample of one voice. The `voice-sample` state is shared, so starting another
 * voice turns this button back to "play".
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Lets a voice say a few words. */
export const PreviewButton = view<{ voiceId: string; name: string }>(
  'table-read/voices-preview-button',
  ({ voiceId, name }, { subscribe, translate }) => {
    // The same event is sent in both states; its handler compares ids and decides between starting
    // and stopping.
    const sample = subscribe('voice-sample')
    const isHeard = sample?.voiceId === voiceId
    return (
      <UiKitButton
        variant="quiet"
        size="sm"
        icon={isHeard ? 'phosphor/stop' : 'phosphor/play'}
        pressed={isHeard || undefined}
        spinning={isHeard && sample.loading === true}
        tooltip={isHeard ? translate('voices.stop', 'Stop sample') : translate('voices.hear', 'Hear %1', [name])}
        event={event('preview-voice', { voiceId })}
      />
    )
  },
)

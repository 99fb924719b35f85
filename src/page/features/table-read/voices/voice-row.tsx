/*
 * Draws one voice with a handle for dragging, a pressable description, a sample button and a
 * button that assigns it. Giving the voice is left to the caller: both the description and the
 * last button call `onGive`, and dragging only describes the voice to whatever it is dropped on.
 * The right to edit governs dragging here, while the caller governs pressing by passing `onGive`
 * or leaving it out.
 */
import { view } from '#page/core'
import { carryName, cn, dragSource, isDragged, UiIcon, UiKitButton, UiPressable } from '#page/kit'
import type { Voice } from '#protocol'
import { aboutVoice } from './filter'
import { PreviewButton } from './preview-button'

interface VoiceRowProps {
  voice: Voice
  /**
   * Names ready for display; they are joined with commas, and an empty list leaves the line out.
   */
  usedBy: readonly string[]
  /** It is the voice of whoever is selected. */
  isChosen: boolean
  /** Gives it to whoever is selected. */
  onGive: (() => void) | undefined
}

/** A voice that can be listened to, dragged to somebody, or given by a press. */
export const VoiceRow = view<VoiceRowProps>('table-read/voices-voice-row', (props, context) => {
  // Without `onGive` the description and the assign button are disabled, but the sample can still
  // be heard.
  const { voice, usedBy, isChosen, onGive } = props
  const { subscribe, translate } = context
  const { voiceId, name } = voice
  // False when the writer can't edit, which also disables the handle; otherwise it carries the
  // voice's id and name with the drag.
  const source = subscribe('can-edit-topic?') && {
    kind: 'voice',
    id: voiceId,
    name,
    effect: 'copy' as const,
    picture: carryName,
  }
  // A long description is cut to two lines unless this voice is the chosen one, which shows it in
  // full.
  return (
    <li
      aria-label={name}
      className={cn(
        'tw:flex tw:items-center tw:gap-0.5 tw:rounded-lg tw:py-1.5 tw:pr-1 tw:hover:bg-light-ui-off',
        isDragged(voiceId) && 'tw:opacity-40',
      )}
      {...dragSource(context, source)}
    >
      <button
        type="button"
        data-grip
        disabled={!source}
        aria-label={translate('voices.drag', 'Drag %1 onto a character', [name])}
        className="tw:grid tw:size-6 tw:shrink-0 tw:cursor-grab tw:place-items-center tw:rounded-md tw:text-icon"
      >
        <UiIcon icon="phosphor/dots-six-vertical" size={14} />
      </button>
      <UiPressable className="tw:min-w-0 tw:flex-1" disabled={!onGive} onClick={() => onGive?.()}>
        <span className="tw:block tw:truncate tw:font-medium">{name}</span>
        <span className={cn('tw:block tw:text-xs tw:text-muted-foreground', !isChosen && 'tw:line-clamp-2')}>
          {aboutVoice(voice)}
        </span>
        {usedBy.length > 0 && (
          <span className="tw:block tw:truncate tw:text-xs tw:text-faint-foreground">
            {translate('voices.used-by', 'Used by %1', [usedBy.join(', ')])}
          </span>
        )}
      </UiPressable>
      <PreviewButton voiceId={voiceId} name={name} />
      <UiKitButton
        variant="quiet"
        size="sm"
        icon={isChosen ? 'phosphor/check' : 'phosphor/plus'}
        pressed={isChosen || undefined}
        disabled={!onGive}
        tooltip={translate('voices.assign', 'Assign to selected character')}
        onClick={() => onGive?.()}
      />
    </li>
  )
})

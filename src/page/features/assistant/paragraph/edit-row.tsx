/*
 * Draws the input row of an editing session: a field for an instruction, a button to send it, and
 * either a menu of presets or a way to stop. Nothing is kept here. The typed text lies in the
 * shared UI values, from where the event handler reads it, and the running edit is read back from
 * `ai-edit` to switch the row between asking and waiting.
 */
import { quickEdits } from '#domain/assistant'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiDropdown, UiKitButton, UiTextarea } from '#page/kit'
import { instructionId } from './events'

/**
 * The props are sent whole as the wish of the events below, so a field added here would travel on
 * into the command for the server.
 */
interface EditRowProps {
  paragraphId: Id
  sessionKey: Id
}

/** Below the wordings of a sitting: what the next one is to be like. */
export const AiEditRow = view<EditRowProps>('assistant/edit-row', (wish, { subscribe, translate }) => {
  // Compared by session, so an edit that runs for another one does not lock this row.
  const isBusy = subscribe('ai-edit')?.sessionKey === wish.sessionKey
  // The typed text is not part of this event. 'generate-ai-alternate' looks it up under
  // 'ai-edit-instruction', so the key of the text field must stay the same as the one read there.
  const ask = event('generate-ai-alternate', wish)
  // Read here to keep the button disabled while the field is empty or holds nothing but spaces;
  // before anything is typed there may be no value, hence the fallback to an empty string.
  const typed = subscribe('ui-value', 'ai-edit-instruction')
  const selected = subscribe('ai-selected-text', wish.paragraphId, wish.sessionKey)
  return (
    <div className="tw:grid tw:gap-2 tw:border-t tw:border-border tw:p-2 tw:pt-3 tw:font-ui">
      {selected && (
        <p className="tw:line-clamp-3 tw:text-xs tw:wrap-anywhere tw:text-muted-foreground">
          {translate('assistant.only-editing', 'Only editing')}{' '}
          <b className="tw:written tw:font-semibold">{selected}</b>
        </p>
      )}
      <UiTextarea
        id={instructionId}
        aria-label={translate('assistant.instruction', 'What is to change')}
        placeholder={translate('assistant.instruction-example', 'Can you remove the filler words?')}
        valueKey="ai-edit-instruction"
        rows={2}
        autoFocus
        readOnly={isBusy}
        keys={{ 'S-Enter': ask, 'M-Enter': ask }}
      />
      <div className="tw:flex tw:items-center tw:gap-2">
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('assistant.ai-edit', 'AI Edit')}
          loading={isBusy}
          disabled={!isBusy && !String(typed ?? '').trim()}
          event={ask}
        />
        {isBusy ? (
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('assistant.stop', 'Stop')}
            event={event('stop-ai-edit')}
          />
        ) : (
          <UiDropdown
            label={translate('assistant.presets', 'Presets')}
            items={[
              ...quickEdits
                .filter((edit) => !('unlisted' in edit))
                .map(({ id, label }) => ({
                  key: id,
                  label: translate(`assistant.edit-${id}`, label),
                  event: event('generate-ai-alternate', { ...wish, presetId: id }),
                })),
              { separator: true },
              {
                key: 'checks',
                label: translate('assistant.choose-editor', 'Choose editor'),
                event: event('choose-ai-checks', wish),
              },
            ]}
          />
        )}
      </div>
    </div>
  )
})

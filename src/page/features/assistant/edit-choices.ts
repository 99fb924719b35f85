import { hasInstructions, quickEdits } from '#domain/assistant'
import type { RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, type Translate } from '#page/core'

/** What can become of a paragraph with one press. */
export const editChoices = (translate: Translate, paragraphId: Id, text: RichText | undefined) => [
  ...quickEdits
    .filter((edit) => (edit.id === 'inline-instructions' ? hasInstructions(text?.text ?? '') : !('unlisted' in edit)))
    .map(({ id, label }) => ({
      label: translate(`assistant.edit-${id}`, label),
      event: event('new-ai-edit-session', { paragraphId, presetId: id }),
    })),
  { label: translate('assistant.custom', 'Custom'), event: event('new-ai-edit-session', { paragraphId }) },
]

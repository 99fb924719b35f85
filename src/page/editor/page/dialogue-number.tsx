import { formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { view } from '#page/core'

interface DialogueNumberProps {
  paragraphId: Id
  readOnly?: boolean | undefined
}

/** The number of a speech in front of its cue. What is typed there counts when the writer goes on. */
export const DialogueNumber = view<DialogueNumberProps>(
  'editor.components.page/dialogue-number',
  ({ paragraphId, readOnly }, { subscribe, dispatch, translate }) => {
    const number = subscribe('paragraph-by-id', paragraphId)?.dialogueNumber
    if (number === undefined) return null
    const text = formatSceneNumber({ number }, { numbers: { digits: 3 } })
    return (
      <input
        // Another number is another box: it shows what is in the document.
        key={text}
        className="dialogue-number cue-number no-sel"
        aria-label={translate('editor.dialogue-number', 'Dialogue number')}
        inputMode="numeric"
        tabIndex={-1}
        readOnly={readOnly === true}
        defaultValue={text}
        onMouseDown={(event) => event.stopPropagation()}
        onBlur={({ currentTarget }) => {
          if (currentTarget.value !== text)
            dispatch(['set-dialogue-number', { paragraphId, value: currentTarget.value }])
        }}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Escape') currentTarget.value = text
          if (key === 'Escape' || key === 'Enter') dispatch(['focus-paragraph', { paragraphId }])
        }}
      />
    )
  },
)

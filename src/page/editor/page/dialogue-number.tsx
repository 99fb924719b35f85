/*
 * Draws a small input with the number of a speech, read from the paragraph and padded by
 * formatSceneNumber with digits set to 3. useTyping stands between the stored text and the input,
 * and its save callback is the one way a new value leaves, as a set-dialogue-number event.
 */
import { formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { untilLeft, useTyping } from '#page/kit'

interface DialogueNumberProps {
  paragraphId: Id
  readOnly?: boolean
}

/** The number of a speech in front of its cue. What is typed there counts when the writer goes on. */
export const DialogueNumber = view<DialogueNumberProps>(
  'editor/dialogue-number',
  ({ paragraphId, readOnly }, { subscribe, dispatch, translate }) => {
    const number = subscribe('paragraph-by-id', paragraphId)?.dialogueNumber
    const text = number === undefined ? '' : formatSceneNumber({ number }, { numbers: { digits: 3 } })
    const save = (value: string) => dispatch(event('set-dialogue-number', { paragraphId, value }))
    const typing = useTyping(text, save, untilLeft, 'value')
    // This return has to stay below useTyping: React needs the same hooks at every render, also
    // when a paragraph gains or loses its number.
    if (number === undefined) return null
    return (
      <input
        className="dialogue-number cue-number no-sel"
        aria-label={translate('editor.dialogue-number', 'Dialogue number')}
        inputMode="numeric"
        tabIndex={-1}
        readOnly={readOnly === true}
        value={typing.value}
        onMouseDown={(event) => event.stopPropagation()}
        onChange={({ target }) => typing.onChange(target.value)}
        onBlur={typing.onBlur}
        onKeyDown={({ key }) => {
          // Forgetting comes before the focus moves, because typing.onBlur runs once the keyboard
          // leaves this input. Enter skips this step and keeps what was typed.
          if (key === 'Escape') typing.forget()
          if (key === 'Escape' || key === 'Enter') dispatch(event('focus-paragraph', { paragraphId }))
        }}
      />
    )
  },
)

/*
 * Shows a small button beside a block of prose when a note was written about its beat. The
 * paragraph leads to the beat, the beat to its note, and a click opens that note.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { UiIcon, useTooltip } from '#page/kit'

const NoteSign = view<{ noteId: Id }>('notes/note-sign', ({ noteId }, { dispatch, translate }) => {
  const label = translate('outline.open-note', 'Open note')
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      className="beat-note no-sel"
      {...useTooltip({ label, side: 'top' })}
      onMouseDown={(event) => event.stopPropagation()}
      onClick={() => dispatch(event('open-note', { noteId }))}
    >
      <UiIcon icon="phosphor/note" size={14} />
    </button>
  )
})

/** Beside the sign of a block in prose: it has a note of its own. */
export const BeatNote = view<ParagraphPartProps>('notes/beat-note', (props, { subscribe }) => {
  // Outside the prose edition there is no beat to ask about, so the search for a note is skipped
  // too.
  const beatId = subscribe('prose-edition?') ? subscribe('paragraph-beat', props.paragraphId) : undefined
  const noteId = beatId && subscribe('note-about', beatId)
  return noteId ? <NoteSign noteId={noteId} /> : null
})

/*
 * Shows the source chosen by open-source in a frame where the document would be, and closes itself
 * once that note is gone. Closing, by hand or not, is open-source without an id.
 */
import { useEffect } from 'react'
import { event, view } from '#page/core'
import { FormattingToolbar, PanelFrame } from '../../workspace'
import { NoteText } from './note-panel'
import { SelectionMenu } from './selection-menu'

/** A source in place of the document, beside the note that takes its words. */
export const BesideNote = view('notes/beside-note', (_props, { subscribe, dispatch, translate }) => {
  const noteId = subscribe('beside-note-id')
  const exists = noteId !== undefined && subscribe('note-ids').includes(noteId)
  useEffect(() => {
    if (!exists) dispatch(event('open-source', {}))
  }, [exists])
  if (!exists) return null
  // The third part of the order path is the note that the focused paragraph stands in, so the
  // tools appear only while its text has the focus.
  const isHere = subscribe('focus-state')?.orderPath[2] === noteId
  return (
    <PanelFrame
      key={noteId}
      label={translate('sources.source', 'Source')}
      onClose={() => dispatch(event('open-source', {}))}
      head={null}
    >
      <NoteText noteId={noteId} />
      {isHere && <SelectionMenu />}
      {isHere && (
        <div className="tw:sticky tw:bottom-3 tw:flex tw:justify-center tw:px-3">
          <FormattingToolbar inNote />
        </div>
      )}
    </PanelFrame>
  )
})

import { useEffect, useRef } from 'react'
import { view } from '#page/core'
import { UiKitButton, UiSearchField, WindowedList } from '#page/kit'
import { LedgerHint, LedgerTitle } from '../../workspace'
import { NotePanel } from './note-panel'
import { NoteRow } from './note-row'

/** The field in which keys go through the notes. */
const searchId = 'notes-list-search'

const Search = view('editor.components.notes/search', (_props, { subscribe, dispatch, translate }) => {
  const { query = '', focus } = subscribe('note-list') ?? {}
  const seen = useRef<object>(undefined)
  useEffect(() => {
    if (focus && focus !== seen.current) document.getElementById(searchId)?.focus()
    seen.current = focus
  }, [focus])
  return (
    <UiSearchField
      id={searchId}
      size="sm"
      value={query}
      placeholder={translate('notes.find', 'Find a note')}
      className="tw:px-4 tw:pb-1"
      onChange={(value) => dispatch(['filter-notes', { query: String(value ?? '') }])}
    />
  )
})

const NoteList = view('editor.components.notes/list', (_props, { subscribe, translate }) => {
  const rows = subscribe('note-rows')
  const isEmpty = subscribe('note-ids').length === 0
  return (
    <nav aria-label={translate('sidebar.notes', 'Notes')} className="tw:flex tw:h-full tw:flex-col">
      {!isEmpty && <Search />}
      <div className="tw:flex tw:items-end tw:justify-between tw:pr-3">
        <LedgerTitle first>{translate('sidebar.notes', 'Notes')}</LedgerTitle>
        {subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/plus"
            iconSize={16}
            tooltip={translate('notes.add', 'Add note')}
            event={['add-note', {}]}
          />
        )}
      </div>
      {rows.length === 0 && (
        <LedgerHint>
          {isEmpty
            ? translate(
                'notes.empty',
                'What you know about the story, and what you still have to find out, stands here.',
              )
            : translate('notes.none-found', 'No note is called that. Shift and Enter begins it.')}
        </LedgerHint>
      )}
      <div className="tw:min-h-0 tw:flex-1">
        <WindowedList
          items={rows}
          itemKey={(_index, { id }) => id}
          paddingBottom="12px"
          renderItem={(_index, row) => <NoteRow {...row} />}
        />
      </div>
    </nav>
  )
})

/** All notes of the document. On a phone the open one takes the place of the list. */
export const NotesPanel = view('editor.components.notes/panel', (_props, { subscribe }) =>
  subscribe('narrow-screen?') && subscribe('open-note-id') ? <NotePanel /> : <NoteList />,
)

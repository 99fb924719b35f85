import { type NoteRow as NoteRowProps, noteBranch } from '#domain/notes'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import {
  type DropArea,
  dropArea,
  LedgerHint,
  LedgerTitle,
  ledgerLine,
  oneTabStop,
  UiKitButton,
  UiSearchField,
  WindowedList,
} from '#page/kit'
import { NotePanel } from './note-panel'
import { NoteRow } from './note-row'

const Search = view('notes/search', (_props, { subscribe, dispatch, translate, system }) => {
  const query = subscribe('note-list')?.query ?? ''
  const filter = (next: string) => {
    dispatch(event('filter-notes', { query: next }))
    // The field shows the state: until that has the letter, the next one would take its place.
    system.flush()
  }
  return (
    <UiSearchField
      id="notes-list-search"
      size="sm"
      value={query}
      placeholder={translate('notes.find', 'Find a note')}
      className="tw:px-4 tw:pb-1"
      onChange={(value) => filter(String(value ?? ''))}
    />
  )
})

interface Group {
  id: string
  title: string
  add: AppEvent
  label: string
}
type Listed = Group | { id: string; hint: string } | NoteRowProps

const GroupTitle = view<Group>('notes/group-title', (props, { subscribe }) => (
  <div className="tw:flex tw:items-end tw:justify-between tw:pr-3">
    <LedgerTitle first={props.id === 'notes'}>{props.title}</LedgerTitle>
    {subscribe('can-edit-topic?') && (
      <UiKitButton
        id={props.id === 'notes' ? 'notes--add-note-btn' : undefined}
        variant="quiet"
        size="xs"
        icon="phosphor/plus"
        iconSize={16}
        tooltip={props.label}
        event={props.add}
      />
    )}
  </div>
))

/** Notes change their places by being dragged: beside another one, or into it. */
const noteArea = ({ system, dispatch }: ViewContext): DropArea => ({
  takes: ['note'],
  rows: 'note',
  line: ledgerLine,
  sides: ({ ids: [noteId = ''] }, { rowId }) =>
    rowId === undefined || noteBranch(system.db, noteId).includes(rowId) ? [] : ['before', 'inside', 'after'],
  drop: ({ ids: [noteId] }, { rowId: targetId, side }) => {
    if (noteId && targetId) dispatch(event('move-note', { noteId, place: { side, targetId } }))
  },
})

const NoteList = view('notes/note-list', (_props, context) => {
  const { subscribe, translate } = context
  const notes = subscribe('note-rows')
  const sources = subscribe('source-ids')
  const query = subscribe('note-list')?.query.trim()
  const isEmpty = subscribe('note-ids').length === 0
  const title = translate('sidebar.notes', 'Notes')
  const hint = isEmpty
    ? translate('notes.empty', 'What you know about the story, and what you still have to find out, stands here.')
    : translate('notes.none-found', 'No note is called that. Shift and Enter begins it.')
  const rows: Listed[] = [
    { id: 'notes', title, add: event('add-note', {}), label: translate('notes.add', 'Add note') },
    ...(notes.length === 0 && (isEmpty || query) ? [{ id: 'hint', hint }] : notes),
    ...(!query && (subscribe('prose-edition?') || sources.length > 0)
      ? [
          {
            id: 'sources',
            title: translate('notes.sources', 'Sources'),
            add: event('open-modal', { modalKey: 'source', info: {} }),
            label: translate('sources.add', 'Add source'),
          },
          ...sources.map((id) => ({ id, level: 0, hasChildren: false })),
        ]
      : []),
  ]
  return (
    <nav aria-label={title} className="tw:flex tw:h-full tw:flex-col">
      {!isEmpty && <Search />}
      <div ref={dropArea(noteArea(context))} {...oneTabStop} className="tw:min-h-0 tw:flex-1">
        <WindowedList
          items={rows}
          itemKey={(_index, { id }) => id}
          paddingBottom="12px"
          renderItem={(_index, row) => {
            if ('hint' in row) return <LedgerHint>{row.hint}</LedgerHint>
            return 'level' in row ? <NoteRow {...row} /> : <GroupTitle {...row} />
          }}
        />
      </div>
    </nav>
  )
})

/** All notes of the document. On a phone the open one takes the place of the list. */
export const NotesPanel = view('notes/notes-panel', (_props, { subscribe }) =>
  subscribe('narrow-screen?') && subscribe('open-note-id') ? <NotePanel /> : <NoteList />,
)

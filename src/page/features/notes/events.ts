/*
 * Answers the events around notes: opening, writing, adding, moving, deleting, searching and
 * following references. The handlers read the state and return effects: updates, document
 * operations and further events. Two places in db.ui are shared, openNote for the note on show and
 * noteList for the query and the highlighted row. Ways to a note end in 'open-note', which
 * add-note, open-active-note and open-readme send on; sent without an id, the same event closes
 * what is open.
 */
import {
  childOrder,
  citedSourcesOf,
  footnoteLabels,
  mainOrder,
  newParagraph,
  orderIds,
  paragraphById,
} from '#domain/document'
import type { Id } from '#domain/ids'
import {
  addNoteOps,
  deleteNoteOps,
  moveNoteOps,
  newNote,
  noteAbout,
  noteBranch,
  noteDisplayTitle,
  noteStep,
  notesOrder,
  noteWith,
} from '#domain/notes'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  set,
  undoToast,
} from '#page/core'
import type { NoteList } from './types'

/**
 * Until something is stored for the list, an empty query without an active note stands in.
 */
const listOf = (db: AppDb): NoteList => db.ui.noteList ?? { query: '' }
/**
 * Merges into what is there, so that moving the highlight keeps the query and the other way round.
 */
const setList = (db: AppDb, changes: Partial<NoteList>) => set(['ui', 'noteList'], { ...listOf(db), ...changes })

/**
 * An id without a paragraph gives an empty title, so callers can compare and search without a
 * check of their own.
 */
const titleOf = (db: AppDb, noteId: Id) => {
  const note = paragraphById(db, noteId)
  return note ? noteDisplayTitle(note, paragraphById(db, note.cardId)) : ''
}

const writeTitle = (noteId: Id): AppEvent =>
  event('focus-paragraph', { paragraphId: noteId, orderPath: notesOrder, field: 'title', awaited: true })

/** By their numbers, in the order of the text. */
const footnotesCiting = ({ document }: AppDb, sourceIds: readonly Id[]): string[] =>
  Object.entries(document ? footnoteLabels(document) : {}).flatMap(([id, label]) =>
    citedSourcesOf(document?.paragraphs[id] ?? {}).some((sourceId) => sourceIds.includes(sourceId)) ? label : [],
  )

/**
 * The whole title has to match, in whatever case: "README" does, "Readme draft" doesn't.
 */
const isReadme = (db: AppDb, noteId: Id) => titleOf(db, noteId).toLowerCase() === 'readme'
/**
 * The topic is part of the key, so closing the readme of one draft leaves that of another to open
 * by itself.
 */
const readmeKey = (db: AppDb) => ['readme', db.topic[1] ?? '']

/** Whoever wrote in it goes on where they were in the text, unless the keyboard is to stay as it is. */
function closeNote({ db, read }: Pick<EventContext, 'db' | 'read'>, keepKeyboard = false): EffectsMap | undefined {
  // With nothing open there is nothing to undo. This also ends the round when the side panel's own
  // closing sends 'open-note' once more.
  if (db.ui.openNote === undefined) return undefined
  // Only someone whose focus is in the notes is led back; a caret elsewhere is left alone.
  const isWrittenIn = db.ui.focusState?.place === 'notes'
  return {
    dbUpdates: [set(['ui', 'openNote'], undefined)],
    urlQuery: [{ key: 'note-id' }],
    dispatchAfter: [
      ...(isWrittenIn ? [event('blur-editor')] : []),
      ...(isWrittenIn && !keepKeyboard ? [event('return-to-writing-place')] : []),
      ...(read('secondary-note-open?') ? [] : [event('switch-side-panel', { panel: 'notes', close: true })]),
    ],
  }
}

export const events = defineEvents({
  'open-note': ({ db, read }, { beatId, field = 'content', keepKeyboard, ...params }) => {
    // A beat goes before a note id. With neither, no note is found and the open one is closed
    // below.
    const note = beatId ? noteAbout(db, beatId) : paragraphById(db, params.noteId)
    // A beat without a note gets one. 'add-note' comes back here with the new note's id instead of
    // the beat's, so this can't go round in circles.
    if (beatId && !note) return { dispatchAfter: [event('add-note', { cardId: beatId })] }
    if (!note) return closeNote({ db, read }, keepKeyboard)
    // The open note also becomes the highlighted row, so the list's arrow keys go on from it.
    return {
      dbUpdates: [set(['ui', 'openNote'], note.id), setList(db, { activeId: note.id })],
      urlQuery: [{ key: 'note-id', value: note.id }],
      dispatchAfter: [
        event('switch-side-panel', { panel: 'notes' }),
        // The list that floats would lie over it.
        ...(read('secondary-note-open?') && db.ui.leftSidebar?.unpinned ? [event('close-left-sidebar')] : []),
        // The caret is about to go there: the keyboard of the phone stays.
        ...(read('narrow-screen?') ? [event('set-ui-value', { key: 'narrow-view', value: 'notes' })] : []),
        ...(keepKeyboard ? [] : [field === 'title' ? writeTitle(note.id) : event('write-in-note')]),
      ],
    }
  },
  'close-note': ({ db, read }) => ({
    dispatch: db.ui.openNote && isReadme(db, db.ui.openNote) ? [event('set-done-flag', { key: readmeKey(db) })] : [],
    dispatchAfter: [read('secondary-note-open?') ? event('show-view', { view: 'script' }) : event('open-note', {})],
  }),
  'note-taken-away': ({ db, translate }) => {
    // With the words of whoever was writing there, it has come back.
    if (orderIds(db, notesOrder).includes(db.ui.openNote ?? '')) return undefined
    // Reached only if the open note is gone from the order. It is closed with the keyboard kept,
    // so nobody is moved out of what they are writing elsewhere.
    const text = translate('notes.taken', 'Somebody has deleted this note.')
    return {
      dispatchAfter: [
        event('open-note', { keepKeyboard: true }),
        event('add-toast', { kind: 'warn', text, duration: 5000 }),
      ],
    }
  },
  'write-in-note': ({ db, read }) => {
    // Without an open note or the right to edit, the caret goes nowhere and no paragraph is added.
    const noteId = db.ui.openNote
    if (!noteId || !read('can-edit-topic?')) return undefined
    // The paragraphs of a note form an order of their own. If it is empty, a first paragraph is
    // inserted, as there would be nothing to focus.
    const orderPath = childOrder(noteId)
    return {
      dispatchAfter: [
        orderIds(db, orderPath).length > 0
          ? event('focus-paragraph', { orderPath })
          : event('insert-new-paragraph', { orderPath, kind: 'general' }),
      ],
    }
  },
  'add-note': ({ db, newId }, { title = '', afterId, parentId, cardId }) => {
    // A key without a value is left out altogether, not passed on as undefined.
    const belongs = { ...(parentId && { parentId }), ...(cardId && { cardId }) }
    const note = newNote({ withId: newId(), title: { text: title }, ...belongs })
    // A new note starts with one blank paragraph to write in.
    const text = newParagraph('general', { withId: newId() })
    // A note that has a title, or belongs to a card, opens at its content; any other opens at the
    // title. The query " Rome " becomes "Rome" and leads to the content, a blank query to the
    // title field.
    const isNamed = title !== '' || cardId !== undefined
    return {
      docOps: addNoteOps(db, note, { afterId, texts: [text] }),
      dbUpdates: [setList(db, { query: '' })],
      dispatchAfter: [event('open-note', { noteId: note.id, field: isNamed ? 'content' : 'title' })],
    }
  },
  'move-note': ({ db }, { noteId, ...to }) => {
    // Dragging names a place, the menu only a step, which is first turned into a place. Where that
    // yields none, nothing is moved.
    const place = 'place' in to ? to.place : noteStep(db, noteId, to.step)
    return place && { docOps: moveNoteOps(db, noteId, place) }
  },
  'delete-note': ({ db, translate }, { noteId }) => {
    const open = db.ui.openNote
    // The open note is closed if it lies anywhere in the deleted branch, not only if it is the
    // deleted note itself.
    const branch = noteBranch(db, noteId)
    const isOpen = open !== undefined && branch.includes(open)
    // Counted while the document still has the branch. Footnotes 2 and 5 give "Footnotes 2, 5
    // still cite it."; without any, the plain message is used.
    const numbers = footnotesCiting(db, branch)
    const text =
      numbers.length === 0
        ? translate('notes.deleted', 'Note deleted')
        : numbers.length === 1
          ? translate('sources.deleted-once', 'Source deleted. Footnote %1 still cites it.', numbers)
          : translate('sources.deleted', 'Source deleted. Footnotes %1 still cite it.', [numbers.join(', ')])
    // The editor is left and the note closed beforehand, so that neither holds on to paragraphs
    // that are going.
    return {
      docOps: deleteNoteOps(db, noteId),
      dispatchBefore: isOpen ? [event('blur-editor'), event('open-note', {})] : [],
      dispatch: [undoToast(translate, text)],
    }
  },
  'find-note': ({ db }) => {
    // Without notes there is no list to search, so the focus goes to the button that adds one.
    const isAny = orderIds(db, notesOrder).length > 0
    return {
      // The list may take a moment: what is typed for it must not go into the text.
      ...(isAny && { awaitText: 'here' }),
      dispatchAfter: [event('show-left-sidebar-tab', { tab: 'notes' })],
      dispatch: [event('focus-element', { id: isAny ? 'notes-list-search' : 'notes--add-note-btn' })],
    }
  },
  'filter-notes': ({ db }, { query }) => {
    // Every title contains an empty string, so a blank query would highlight the first note; the
    // open one is taken instead. The query itself is stored untrimmed, as typed.
    const words = query.trim().toLowerCase()
    const first = orderIds(db, notesOrder).find((id) => titleOf(db, id).toLowerCase().includes(words))
    return { dbUpdates: [setList(db, { query, activeId: words ? first : db.ui.openNote })] }
  },
  'step-in-notes': ({ db, read }, { by }) => {
    const ids = read('note-rows').map(({ id }) => id)
    const at = ids.indexOf(listOf(db).activeId ?? '')
    // If the highlighted note isn't among the rows, a step down starts at the first row and a step
    // up at the last. At row 0, a step of -1 reads ids[-1], which is undefined: the highlight
    // stays, it doesn't wrap.
    const next = at < 0 ? ids.at(by < 0 ? -1 : 0) : ids[at + by]
    return next === undefined ? undefined : { dbUpdates: [setList(db, { activeId: next })] }
  },
  'open-active-note': ({ db }) => {
    const { activeId } = listOf(db)
    return activeId ? { dispatchAfter: [event('open-note', { noteId: activeId })] } : undefined
  },
  'create-named-note': ({ db }) => ({ dispatchAfter: [event('add-note', { title: listOf(db).query.trim() })] }),
  'go-to-reference': ({ db }, { paragraphId }) => {
    // The main text is tried first, then footnotes; undefined means that the paragraph has to be
    // looked for in the notes.
    const place = orderIds(db, mainOrder).includes(paragraphId)
      ? event('focus-paragraph', { paragraphId, offset: 0 })
      : paragraphById(db, paragraphId)?.kind === 'footnote'
        ? event('go-to-footnote', { footnoteId: paragraphId })
        : undefined
    if (place)
      return {
        dispatchAfter: [event('show-view', { view: 'script', place: 'elsewhere' }), event('show-document-text')],
        // The page comes back where it was left; from there it goes on.
        dispatch: [{ event: place }],
      }
    // What is in no note either is handed on as an ordinary paragraph link.
    const noteId = noteWith(db, paragraphId)
    if (!noteId) return { dispatchAfter: [event('follow-paragraph-link', { paragraphId })] }
    // The note opens without taking the caret, because the next event puts it at the very
    // paragraph referred to.
    return {
      dispatchAfter: [
        event('open-note', { noteId, keepKeyboard: true }),
        event('focus-paragraph', { paragraphId, orderPath: childOrder(noteId), offset: 0 }),
      ],
    }
  },
  'open-readme': ({ db, read }) => {
    // A note still open from before is closed first, whether or not a readme follows.
    const stale: AppEvent[] = db.ui.openNote ? [event('open-note', {})] : []
    // A readme opens by itself only in a draft, on a wide screen, when no other note was asked for
    // and it hasn't been marked as done by closing it.
    const isWanted =
      db.topic[0] === 'drafts' &&
      !db.pendingNavigation?.noteId &&
      !read('narrow-screen?') &&
      !read('done-flag?', readmeKey(db))
    const readme = isWanted && orderIds(db, notesOrder).find((id) => isReadme(db, id))
    return {
      dispatchAfter: [...stale, ...(readme ? [event('open-note', { noteId: readme, keepKeyboard: true })] : [])],
    }
  },
  'count-note-references': ({ db }) =>
    db.document?.notes?.length ? { workerMessages: [['analyzer.notes/refs', {}]] } : undefined,
  'notes-refs': ({ db }, { topic, refs }) =>
    topic.join() === db.topic.join() ? { dbUpdates: [set(['ui', 'noteReferences'], refs)] } : undefined,
})

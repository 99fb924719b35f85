/*
 * Makes notes searchable in find: their titles form one part, and the paragraphs of each note a
 * part of their own.
 */
import { childOrder, paragraphById, paragraphsOfOrder } from '#domain/document'
import { noteDisplayTitle, notesOrder } from '#domain/notes'
import { event } from '#page/core'
import type { FindSection } from '../find'

export const findSection: FindSection = {
  label: 'Notes',
  icon: 'phosphor/note',
  order: 15,
  parts: (db, translate) => [
    { id: '', title: translate('find.note-titles', 'Titles of notes'), orderPath: notesOrder },
    ...paragraphsOfOrder(db, notesOrder).map((note) => ({
      id: note.id,
      title: translate('find.note', 'Note'),
      name: noteDisplayTitle(note, paragraphById(db, note.cardId)),
      ownerId: note.id,
      orderPath: childOrder(note.id),
    })),
  ],
  // A hit among the titles has no owner, so its own id names the note. If that note is already
  // open, no event is needed.
  show: ({ id }, { ownerId = id }, { db }) =>
    db.ui.openNote === ownerId ? [] : [event('open-note', { noteId: ownerId, keepKeyboard: true })],
}

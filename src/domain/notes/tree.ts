import {
  childOrder,
  type DocumentState,
  emptyRichText,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  previousInList,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { noteDisplayTitle, titleFromText } from './title'

/*
 * All notes stand in one list, and each names the one that it belongs to. Moving a note is therefore one step for
 * everybody, whatever others do to the notes around it; where two have put notes into each other, the first of them
 * comes out on top.
 */

export const notesOrder: OrderPath = ['document', 'notes']

/** The note that a paragraph stands in. */
export const noteWith = (state: DocumentState, paragraphId: Id): Id | undefined =>
  orderIds(state, notesOrder).find((id) => paragraphById(state, id)?.order?.includes(paragraphId))

export interface NoteRow {
  id: Id
  /** How deep it stands, from 0. */
  level: number
  parentId?: Id
  hasChildren: boolean
}

type Listed = Pick<Paragraph, 'id' | 'parentId'>

/** Note → its owner, if that is there. Where notes were put into each other, the first of them has none. */
function owners(notes: readonly Listed[]): ReadonlyMap<Id, Id | undefined> {
  const known = new Set(notes.map(({ id }) => id))
  const found = new Map(notes.map(({ id, parentId = '' }) => [id, known.has(parentId) ? parentId : undefined]))
  for (const { id } of notes) {
    const passed = new Set<Id>()
    let above = found.get(id)
    while (above !== undefined && above !== id && !passed.has(above)) {
      passed.add(above)
      above = found.get(above)
    }
    if (above === id) found.set(id, undefined)
  }
  return found
}

/** The notes as a tree, read from top to bottom. One whose owner is gone stands by itself. */
export function noteTree(notes: readonly Listed[]): NoteRow[] {
  const ownerOf = owners(notes)
  const children = new Map<Id | undefined, Id[]>()
  for (const { id } of notes) {
    const owner = ownerOf.get(id)
    children.set(owner, [...(children.get(owner) ?? []), id])
  }
  const rowsIn = (parentId: Id | undefined, level: number): NoteRow[] =>
    (children.get(parentId) ?? []).flatMap((id) => [
      { id, level, ...(parentId !== undefined && { parentId }), hasChildren: children.has(id) },
      ...rowsIn(id, level + 1),
    ])
  return rowsIn(undefined, 0)
}

/** A note and all that belong to it. */
export function noteBranch(state: DocumentState, noteId: Id): Id[] {
  const rows = noteTree(paragraphsOfOrder(state, notesOrder))
  const start = rows.findIndex(({ id }) => id === noteId)
  if (start < 0) return []
  const end = rows.findIndex(({ level }, index) => index > start && level <= rows[start]!.level)
  return rows.slice(start, end < 0 ? undefined : end).map(({ id }) => id)
}

export const newNote = (fields: Partial<Paragraph> & { withId?: Id } = {}): Paragraph =>
  newParagraph('document/note', { title: emptyRichText, order: [], ...fields })

/** A new note with its text, behind another one or behind all. */
export function addNoteOps(
  state: DocumentState,
  note: Paragraph,
  { afterId, texts = [newParagraph('general')] }: { afterId?: Id; texts?: readonly Paragraph[] } = {},
): ParagraphOp[] {
  const notes = state.document?.notes ?? []
  const after = afterId && notes.includes(afterId) ? afterId : notes.at(-1)
  return [
    ['insert-paragraphs-after', { orderPath: notesOrder, ...(after && { after }), paragraphs: [note] }],
    ...(texts.length > 0
      ? [['insert-paragraphs-after', { orderPath: childOrder(note.id), paragraphs: texts }] satisfies ParagraphOp]
      : []),
  ]
}

export type NotePlace = { side: 'before' | 'after' | 'inside'; targetId: Id }

/** Puts a note, with all that belong to it, beside another one or into it. None goes into one of its own. */
export function moveNoteOps(state: DocumentState, noteId: Id, { side, targetId }: NotePlace): ParagraphOp[] {
  const note = paragraphById(state, noteId)
  const target = noteTree(paragraphsOfOrder(state, notesOrder)).find(({ id }) => id === targetId)
  if (!note || !target || noteBranch(state, noteId).includes(targetId)) return []
  const notes = state.document?.notes ?? []
  const others = notes.filter((id) => id !== noteId)
  const parentId = side === 'inside' ? targetId : target.parentId
  const lastInside = others.findLast((id) => paragraphById(state, id)?.parentId === targetId)
  const toAfter =
    side === 'before' ? previousInList(others, targetId) : side === 'inside' ? (lastInside ?? targetId) : targetId
  const place = { fromPath: notesOrder, toPath: notesOrder, ...(toAfter && { toAfter }) }
  return [
    ...(toAfter === previousInList(notes, noteId)
      ? []
      : [['paragraphs/move', { ids: [noteId], ...place }] satisfies ParagraphOp]),
    ...(note.parentId === parentId
      ? []
      : [['set-fields', { id: noteId, old: { parentId: note.parentId }, new: { parentId } }] satisfies ParagraphOp]),
  ]
}

export type NoteStep = 'up' | 'down' | 'in' | 'out'

/** Where a step takes a note: past its neighbour, into the one above, or out behind its owner. */
export function noteStep(state: DocumentState, noteId: Id, step: NoteStep): NotePlace | undefined {
  const rows = noteTree(paragraphsOfOrder(state, notesOrder))
  const row = rows.find(({ id }) => id === noteId)
  if (!row) return undefined
  if (step === 'out') return row.parentId === undefined ? undefined : { side: 'after', targetId: row.parentId }
  const siblings = rows.filter(({ parentId }) => parentId === row.parentId)
  const neighbor = siblings[siblings.indexOf(row) + (step === 'down' ? 1 : -1)]
  const side = step === 'in' ? 'inside' : step === 'up' ? 'before' : 'after'
  return neighbor && { side, targetId: neighbor.id }
}

/** Takes a note away with its text and all that belong to it. What is known of a source stays for those who cite it. */
export const deleteNoteOps = (state: DocumentState, noteId: Id): ParagraphOp[] =>
  noteBranch(state, noteId)
    .reverse()
    .flatMap((id): ParagraphOp[] => {
      const note = paragraphById(state, id)!
      const texts = paragraphsOfOrder(state, childOrder(id))
      return [
        ...(texts.length > 0
          ? [['remove-paragraphs-after', { orderPath: childOrder(id), paragraphs: texts }] satisfies ParagraphOp]
          : []),
        [
          'remove-paragraphs-after',
          { orderPath: notesOrder, paragraphs: [note], ...(note.source && { orderOnly: true }) },
        ],
      ]
    })

/** The note that was written about a beat or a paragraph. */
export const noteAbout = (state: DocumentState, paragraphId: Id): Paragraph | undefined =>
  paragraphsOfOrder(state, notesOrder).find(
    ({ id, cardId }) => cardId === paragraphId || id === paragraphById(state, paragraphId)?.card,
  )

/** Notes that were called by what an edit removes keep that as their title. */
export function keepTitlesOps(state: DocumentState, ops: readonly ParagraphOp[]): ParagraphOp[] {
  const gone = new Map(
    ops.flatMap(([kind, params]) => {
      const removed =
        kind === 'merge'
          ? [params.secondParagraph]
          : kind === 'remove-paragraphs-after' && !params.orderOnly
            ? params.paragraphs
            : []
      return removed.map((paragraph) => [paragraph.id, paragraph] as const)
    }),
  )
  if (gone.size === 0) return []
  return paragraphsOfOrder(state, notesOrder).flatMap((note): ParagraphOp[] => {
    const about = gone.get(note.cardId ?? '')
    const title = about && !gone.has(note.id) && !noteDisplayTitle(note) && titleFromText(noteDisplayTitle(note, about))
    if (!title) return []
    return [
      [
        'change-content',
        { id: note.id, field: 'title', parentOrder: notesOrder, textOps: [{ pos: 0, insert: title }] },
      ],
    ]
  })
}

/*
 * Turns what is done with sources and quotations into changes of the document. The handlers read
 * the database and return operations, interface updates or further events, or undefined when there
 * is nothing to do. Citing runs over several events: ask-for-source makes a place of the caret,
 * the cite dialog adds source and locator, and cite-source writes the citation in the way that the
 * place's order calls for. A source added on the way is saved by save-source, which carries the
 * place along and opens the cite dialog again with the new id.
 */
import {
  childOrder,
  joinRichTexts,
  mainOrder,
  newParagraph,
  type OrderPath,
  orderIds,
  paragraphById,
  selectedTexts,
  withoutChangeMarks,
} from '#domain/document'
import { addFootnoteOps } from '#domain/edits'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import {
  addNoteOps,
  citationStyle,
  citeOps,
  citingFootnote,
  newNote,
  noteWith,
  type SourceFacts,
  titleFromText,
} from '#domain/notes'
import { insertOps } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type AppDb, defineEvents, event, set } from '#page/core'
import { selectedText } from '#page/editor'

const footnoteOrder: OrderPath = ['document', 'footnotes']

/** Each fact by itself, so that two can tell different ones. One without any facts is a source all the same. */
function factsToSet(old: SourceFacts = {}, facts: SourceFacts): Record<string, unknown> {
  // An object without keys is bare too, since every() is true for an empty list. A note that was
  // no source yet has no old facts and so takes the first branch, where the facts are set as a
  // whole.
  const isBare = (source: SourceFacts) => Object.values(source).every((fact) => fact === undefined)
  if (isBare(old) || isBare(facts)) return { source: facts }
  // Names from both sides are needed to clear a fact: if the old facts are a and b and the new
  // ones only b, the result sets a to undefined and b to its new value.
  const names = Object.keys({ ...old, ...facts }) as (keyof SourceFacts)[]
  return Object.fromEntries(names.map((name) => [keyText(['source', name]), facts[name]]))
}

/**
 * Compares with undefined, so that a source whose facts are all empty still counts.
 */
const isSource = (db: AppDb, id: Id | undefined) => paragraphById(db, id)?.source !== undefined

export const events = defineEvents({
  'save-source': ({ db, newId }, { sourceId, title, facts, cite }) => {
    // An id whose paragraph is gone is treated like no id: a new source is made. For one that
    // exists, cite is ignored and the dialog just closes.
    const before = paragraphById(db, sourceId)
    if (before)
      return {
        docOps: [
          [
            'set-fields',
            { id: before.id, old: {}, new: { title: { text: title }, ...factsToSet(before.source, facts) } },
          ],
        ],
        dispatch: [event('close-modal')],
      }
    const source = newNote({ withId: newId(), title: { text: title }, source: facts })
    return {
      docOps: addNoteOps(db, source, { texts: [newParagraph('general', { withId: newId() })] }),
      dispatch: cite
        ? [event('open-modal', { modalKey: 'cite', info: { ...cite, sourceId: source.id } })]
        : [event('close-modal'), event('open-source', { sourceId: source.id })],
    }
  },
  'choose-citation-style': ({ db }, { style }) => {
    // The key names the style within the format, so only the style is set and not the whole
    // format.
    const key = keyText(['format', 'citationStyle'])
    const old = db.document && citationStyle(db.document)
    return { docOps: [['set-fields', { old: { [key]: old }, new: { [key]: style } }]] }
  },
  'open-source': ({ db, read }, { sourceId }) =>
    read('secondary-note-open?') && sourceId !== db.ui.openNote
      ? { dbUpdates: [set(['ui', 'besideNote'], sourceId)] }
      : { dispatchAfter: sourceId ? [event('open-note', { noteId: sourceId })] : [] },
  'ask-for-source': ({ db }) => {
    const { paragraphId, orderPath, field, offset, length } = db.ui.focusState ?? {}
    const paragraph = paragraphById(db, paragraphId)
    if (!paragraph || !orderPath || offset === undefined || field !== 'content') return undefined
    // With a selection the citation goes behind it: offset 5 and length 3 give 8. The word 'end'
    // stands for the length of the text, or 0 if there is no content.
    const caret = offset === 'end' ? (paragraph.content?.text.length ?? 0) : offset + (length ?? 0)
    return {
      dispatch: [
        event('open-modal', { modalKey: 'cite', info: { paragraphId: paragraph.id, orderPath, offset: caret } }),
      ],
    }
  },
  'cite-source': ({ db, newId }, { place, citation, words }) => {
    const { paragraphId, orderPath, offset } = place
    const paragraph = paragraphById(db, paragraphId)
    // The paragraph or the source can be gone by the time the dialog is submitted; then it closes
    // and nothing is written.
    if (!paragraph || !isSource(db, citation.sourceId)) return { dispatch: [event('close-modal')] }
    if (equal(orderPath, footnoteOrder))
      return { docOps: citeOps(paragraph, offset, citation), dispatch: [event('close-modal')] }
    if (equal(orderPath, mainOrder))
      return {
        docOps: addFootnoteOps(db, citingFootnote(newId(), citation), { paragraphId, offset }),
        dispatch: [event('close-modal')],
      }
    // Any order other than footnotes and main text gets here. The words become a paragraph of
    // their own behind the place, so the offset plays no part.
    const quotation = newParagraph('citation', { withId: newId(), content: { text: words }, ...citation })
    return {
      docOps: [['insert-paragraphs-after', { after: paragraphId, orderPath, paragraphs: [quotation] }]],
      dispatch: [event('close-modal'), event('focus-paragraph', { paragraphId: quotation.id, orderPath })],
    }
  },
  'extract-quotation': ({ db, newId }) => {
    const selected = selectedText(db)
    const owner = paragraphById(db, selected?.orderPath[2])
    // Change marks are taken off each piece, so that the quotation doesn't bring them along.
    const texts = selected?.parts.flatMap(selectedTexts).map(withoutChangeMarks)
    if (!texts || owner?.kind !== 'document/note') return undefined
    const content = joinRichTexts('\n', texts)
    const quotation = newParagraph('citation', { withId: newId(), content, sourceId: owner.id })
    const target = db.ui.openNote
    // The open note takes the quotation only if it still exists and isn't the one quoted from.
    // Otherwise a new note is made, with an empty paragraph behind the quotation to write in.
    if (target && target !== owner.id && paragraphById(db, target)) {
      const orderPath = childOrder(target)
      // An empty note has no last paragraph; then after is left out instead of being passed as
      // undefined.
      const after = orderIds(db, orderPath).at(-1)
      return { docOps: [['insert-paragraphs-after', { ...(after && { after }), orderPath, paragraphs: [quotation] }]] }
    }
    const note = newNote({ withId: newId(), title: { text: titleFromText(content.text) } })
    return {
      docOps: addNoteOps(db, note, { texts: [quotation, newParagraph('general', { withId: newId() })] }),
      dispatchAfter: [event('open-note', { noteId: note.id })],
    }
  },
  'send-citation-to-note': ({ db }, { citationId, noteId }) => {
    const from = noteWith(db, citationId)
    // Within the same note there is nothing to move. In another one the quotation goes to the end,
    // and it leaves the note it came from.
    if (!from || from === noteId) return undefined
    const toPath = childOrder(noteId)
    const toAfter = orderIds(db, toPath).at(-1)
    const place = { fromPath: childOrder(from), toPath, ...(toAfter && { toAfter }) }
    return { docOps: [['paragraphs/move', { ids: [citationId], ...place }]] }
  },
  'drop-citation-at': ({ db, newId }, { citationId, paragraphId, offset }) => {
    const quotation = paragraphById(db, citationId)
    if (!quotation?.content?.text || !orderIds(db).includes(paragraphId)) return undefined
    const { sourceId, locator } = quotation
    const text = paragraphById(db, paragraphId)?.content?.text ?? ''
    // A space is needed only next to a character that isn't white space, an opening quotation mark
    // or a bracket. At either end of the text charAt gives '', which doesn't match, so no space is
    // added there.
    const gap = (at: number) => (/[^\s“"(]/.test(text.charAt(at)) ? ' ' : '')
    const { ranges = [] } = quotation.content
    // A line of the text can't have others within it.
    const content = { text: quotation.content.text.replaceAll('\n', ' '), ranges }
    const words = joinRichTexts('', [{ text: `${gap(offset - 1)}“` }, content, { text: '”' }])
    // In "He said so" at offset 7, the quotation "yes" becomes a space and “yes”, 6 characters, so
    // end is 13. The footnote goes there and the caret behind its mark, at 14; without a footnote
    // the caret stays at 13.
    const end = offset + words.text.length
    const isCited = sourceId && isSource(db, sourceId)
    const textOps = [...insertOps(offset, words), ...insertOps(end, { text: gap(offset) })]
    return {
      docOps: [
        ['change-content', { id: paragraphId, parentOrder: mainOrder, textOps }],
        ...(isCited
          ? addFootnoteOps(db, citingFootnote(newId(), { sourceId, locator }), { paragraphId, offset: end })
          : []),
      ],
      dispatchAfter: [event('focus-paragraph', { paragraphId, offset: end + (isCited ? 1 : 0) })],
    }
  },
})

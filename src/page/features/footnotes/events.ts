/*
 * Handles inserting a footnote, opening it for writing and going back to its number in the text.
 * The handlers change nothing themselves: they return document operations and further events to
 * dispatch. Inserting leads on to `edit-footnote`, which shows the sidebar and, unless somebody
 * only reads on a narrow screen, puts the caret into the note.
 */
import { type Document, emptyRichText, footnoteIdsOf, mainOrder, newParagraph, paragraphById } from '#domain/document'
import { addFootnoteOps, insertFootnoteOp } from '#domain/edits'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { type AppDb, defineEvents, type EventContext, event } from '#page/core'
import { footnoteOrder } from './types'

/** Where a footnote's number stands. */
function placeOf({ order, paragraphs }: Document, footnoteId: Id) {
  // Ids in the order that have no paragraph are skipped, and the first paragraph holding the
  // number wins.
  const paragraphId = order.find((id) => paragraphs[id] && footnoteIdsOf(paragraphs[id]).includes(footnoteId))
  const range =
    paragraphId && paragraphs[paragraphId]?.content?.ranges?.find(({ attrs }) => attrs.footnote === footnoteId)
  // The end of the range puts the caret right behind the number.
  return range && { paragraphId, offset: range.end }
}

/** On a phone the caret brings the keyboard, and somebody who reads has no use for it. */
const onlyReads = (read: EventContext['read']) => read('narrow-screen?') && !read('writing?')

/** A number without its note can be written again. */
const isLost = (db: AppDb, footnoteId: Id) => !db.ui.readOnly && !paragraphById(db, footnoteId)

export const events = defineEvents({
  'insert-footnote': ({ db, newId }) => {
    const { focusState, readOnly } = db.ui
    const paragraph = paragraphById(db, focusState?.paragraphId)
    if (!focusState || !paragraph || readOnly) return undefined
    // A number can only go into the content of the main text, so a caret inside a footnote or in
    // another field inserts nothing.
    if (!equal(focusState.orderPath, mainOrder) || focusState.field !== 'content') return undefined
    const { content = emptyRichText } = paragraph
    // The number goes behind a selection and doesn't replace it: offset 5 with length 3 gives 8.
    const pos = focusState.offset === 'end' ? content.text.length : focusState.offset + focusState.length
    // The id is settled here because the operations and the event that opens the note must name
    // the same one.
    const footnote = newParagraph('footnote', { withId: newId() })
    return {
      docOps: addFootnoteOps(db, footnote, { paragraphId: paragraph.id, offset: pos }),
      dispatchAfter: [event('edit-footnote', { footnoteId: footnote.id })],
    }
  },
  'edit-footnote': ({ db, read }, { footnoteId }) => ({
    docOps: isLost(db, footnoteId) ? [insertFootnoteOp(db, newParagraph('footnote', { withId: footnoteId }))] : [],
    dispatchAfter: [
      event('show-right-sidebar-tab', { tab: 'footnotes' }),
      ...(onlyReads(read)
        ? []
        : [
            event('focus-paragraph', {
              paragraphId: footnoteId,
              orderPath: footnoteOrder,
              offset: 'end',
              scroll: false,
              awaited: true,
            }),
          ]),
    ],
  }),
  'go-to-footnote': ({ db, read }, { footnoteId }) => {
    // If no paragraph holds the number there is nowhere to go, and the view stays as it is.
    const place = db.document && placeOf(db.document, footnoteId)
    if (!place) return undefined
    const goes = onlyReads(read)
      ? event('scroll-to-paragraph', { paragraphId: place.paragraphId })
      : event('focus-paragraph', place)
    // The text is shown first, as the scroll or the caret needs it to be there.
    return { dispatchAfter: [event('show-document-text'), goes] }
  },
})

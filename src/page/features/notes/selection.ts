/*
 * Turns selected text into a note or a beat and links the text to it. The selection is read once;
 * from it come the title, the copied paragraphs and the link, which are returned as operations of
 * one edit. The new thing is then opened by an event.
 */
import {
  elementSets,
  hasSelectedText,
  newParagraph,
  type Paragraph,
  paragraphById,
  type SelectedPart,
  selectedTexts,
  withoutChangeMarks,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { addNoteOps, longestTitle, newNote, titleFromText } from '#domain/notes'
import type { ParagraphOp } from '#domain/operations'
import { newBeat, placeBeatOps } from '#domain/outline'
import { defineEvents, event } from '#page/core'
import { selectedText } from '#page/editor'

/**
 * Paragraphs of other kinds are copied into a note as 'general'.
 */
const proseKinds: readonly string[] = elementSets.general

/** The selected paragraphs as a note has them. */
const copied = (parts: readonly SelectedPart[], newId: () => Id): Paragraph[] =>
  parts.flatMap((part) => {
    const { kind, imageKey, imageSize, listLevel } = part.paragraph
    return selectedTexts(part).map((text) =>
      newParagraph(proseKinds.includes(kind) ? kind : 'general', {
        withId: newId(),
        content: withoutChangeMarks(text),
        ...(imageKey && { imageKey, imageSize }),
        ...(listLevel && { listLevel }),
      }),
    )
  })

export const events = defineEvents({
  'turn-into-note': ({ db, newId }, { asBeat = false }) => {
    const selected = selectedText(db)
    // Paragraphs that the selection touches without taking any text are dropped.
    const parts = selected?.parts.filter(hasSelectedText) ?? []
    const [first] = parts
    // The link needs a stretch with a length. If there is none, nothing is created.
    const span = first?.spans.find(({ start, end }) => start < end)
    if (!selected || !first || !span) return undefined
    const { orderPath } = selected
    const text = parts
      .flatMap(selectedTexts)
      .map((each) => each.text)
      .join('\n')
    const title = { text: titleFromText(text) }
    // Made up front, because the link and the new note or beat have to share it.
    const id = newId()
    // Keeps the text and only adds the attribute: a span from 4 to 10 gives pos 4 and retain 6.
    // Only the first selected paragraph is linked.
    const link: ParagraphOp = [
      'change-content',
      {
        id: first.paragraph.id,
        parentOrder: orderPath,
        field: span.field,
        textOps: [{ pos: span.start, retain: span.end - span.start, attrs: { 'paragraph-link': id } }],
      },
    ]
    // A single short passage fits into the title entirely, so the body isn't filled with the same
    // words again.
    const isShort = parts.length === 1 && text.trim().length <= longestTitle
    if (asBeat) {
      const beat = newBeat({ withId: id, title, ...(!isShort && { content: { text } }) })
      return {
        docOps: [...placeBeatOps(db, beat, { inbox: true }), link],
        dispatchAfter: [event('open-beat-panel', { beatId: id })],
      }
    }
    const owner = paragraphById(db, orderPath[2])
    // What was thought about a source outlives it: none stands inside one.
    const isInNote = owner?.kind === 'document/note' && !owner.source
    // From an ordinary note the new one goes inside it; from anywhere else it is attached to the
    // first selected paragraph.
    const belongs = isInNote ? { parentId: owner.id } : { cardId: first.paragraph.id }
    const texts = isShort ? [newParagraph('general', { withId: newId() })] : copied(parts, newId)
    // The note is added before the link that points to it.
    return {
      docOps: [...addNoteOps(db, newNote({ withId: id, title, ...belongs }), { afterId: owner?.id, texts }), link],
      dispatchAfter: [event('open-note', { noteId: id })],
    }
  },
})

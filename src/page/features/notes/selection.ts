import {
  elementSets,
  emptyRichText,
  newParagraph,
  type Paragraph,
  paragraphById,
  subRichText,
  withoutChangeMarks,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { addNoteOps, longestTitle, newNote, titleFromText } from '#domain/notes'
import type { ParagraphOp } from '#domain/operations'
import { newBeat, placeBeatOps } from '#domain/outline'
import { defineEvents, event } from '#page/core'
import { type SelectedPart, selectedText } from '#page/editor'

const proseKinds: readonly string[] = elementSets.general

const textOf = ({ paragraph, start, end }: SelectedPart) =>
  withoutChangeMarks(subRichText(paragraph.content ?? emptyRichText, start, end - start))

/** The selected paragraphs as a note has them. */
const copied = (parts: readonly SelectedPart[], newId: () => Id): Paragraph[] =>
  parts.map((part) =>
    newParagraph(proseKinds.includes(part.paragraph.kind) ? part.paragraph.kind : 'general', {
      withId: newId(),
      content: textOf(part),
      ...(part.paragraph.imageKey && { imageKey: part.paragraph.imageKey, imageSize: part.paragraph.imageSize }),
      ...(part.paragraph.listLevel && { listLevel: part.paragraph.listLevel }),
    }),
  )

export const events = defineEvents({
  'turn-into-note': ({ db, newId }, { asBeat = false }) => {
    const selected = selectedText(db)
    const parts = selected?.parts.filter(({ start, end }) => start < end) ?? []
    const [first] = parts
    if (!selected || !first) return undefined
    const { orderPath } = selected
    const text = parts.map((part) => textOf(part).text).join('\n')
    const title = { text: titleFromText(text) }
    const id = newId()
    const link: ParagraphOp = [
      'change-content',
      {
        id: first.paragraph.id,
        parentOrder: orderPath,
        textOps: [{ pos: first.start, retain: first.end - first.start, attrs: { 'paragraph-link': id } }],
      },
    ]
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
    const belongs = isInNote ? { parentId: owner.id } : { cardId: first.paragraph.id }
    const texts = isShort ? [newParagraph('general', { withId: newId() })] : copied(parts, newId)
    return {
      docOps: [...addNoteOps(db, newNote({ withId: id, title, ...belongs }), { afterId: owner?.id, texts }), link],
      dispatchAfter: [event('open-note', { noteId: id })],
    }
  },
})

/*
 * Turns a note's plain text into a titled note paragraph, followed for longer text by a general
 * paragraph per line, whose ids the note lists in its order.
 */
import { newParagraph } from '#domain/document/builders'
import type { Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { longestTitle, titleFromText } from '#domain/notes/title'

/** A short note is its title; a longer one is named by its first words. */
export function noteParagraphs(text: string, cardId?: Id): Paragraph[] {
  const card = cardId !== undefined && { cardId }
  // A blank line becomes an empty list that flatMap drops, so blank text gives an empty title.
  const lines = text.split(/\n+/).flatMap((line) => line.trim() || [])
  const [first = ''] = lines
  if (lines.length < 2 && first.length <= longestTitle)
    return [newParagraph('document/note', { title: { text: first }, ...card, order: [] })]
  const inner = lines.map((line) => newParagraph('general', { content: { text: line } }))
  return [
    newParagraph('document/note', { title: { text: titleFromText(text) }, ...card, order: inner.map(({ id }) => id) }),
    ...inner,
  ]
}

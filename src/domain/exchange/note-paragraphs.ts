import { newParagraph } from '#domain/document/builders'
import type { Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'

const longestTitle = 60

/** A short note is its title; a longer one is named by its first words. */
export function noteParagraphs(text: string, cardId?: Id): Paragraph[] {
  const card = cardId !== undefined && { cardId }
  const lines = text.split(/\n+/).flatMap((line) => line.trim() || [])
  const [first = ''] = lines
  if (lines.length < 2 && first.length <= longestTitle)
    return [newParagraph('document/note', { title: { text: first }, ...card, order: [] })]
  const inner = lines.map((line) => newParagraph('general', { content: { text: line } }))
  const title = first.length > longestTitle ? `${first.slice(0, longestTitle).replace(/\s+\S*$/, '')}…` : first
  return [
    newParagraph('document/note', { title: { text: title }, ...card, order: inner.map(({ id }) => id) }),
    ...inner,
  ]
}

import { newParagraph } from '#domain/document/builders'
import { deleteRange, emptyRichText, insertWithMarks, subRichText } from '#domain/document/rich-text'
import type { Paragraph, RichText } from '#domain/document/types'
import type { Id } from '#domain/ids'

const definition = /^\[\^([^[\]\s]+)\]: */
const reference = /\[\^([^[\]\s]+)\]/g

function withReferences(content: RichText, ids: ReadonlyMap<string, Id>): RichText {
  return [...content.text.matchAll(reference)].reduceRight((text, { 0: written, 1: name, index: pos }) => {
    const footnote = ids.get(name!)
    if (!footnote) return text
    return insertWithMarks(deleteRange(text, { pos, delete: written }), { pos, insert: '*', attrs: { footnote } })
  }, content)
}

/** Markdown has footnotes as "[^1]" in the text and "[^1]: …" behind it. One that isn't explained stays as it is. */
export function readFootnotes(paragraphs: readonly Paragraph[]): { text: Paragraph[]; footnotes: Paragraph[] } {
  const ids = new Map<string, Id>()
  const text: Paragraph[] = []
  const footnotes: Paragraph[] = []
  for (const paragraph of paragraphs) {
    const { content = emptyRichText } = paragraph
    const [written, name] = definition.exec(content.text) ?? []
    if (written === undefined || ids.has(name!)) {
      text.push(paragraph)
      continue
    }
    const footnote = newParagraph('footnote', { content: subRichText(content, written.length) })
    ids.set(name!, footnote.id)
    footnotes.push(footnote)
  }
  if (ids.size === 0) return { text, footnotes }
  return {
    text: text.map((paragraph) =>
      paragraph.content ? { ...paragraph, content: withReferences(paragraph.content, ids) } : paragraph,
    ),
    footnotes,
  }
}

/*
 * Finds the first note with “style guide” in its title, in capitals or not, and turns its children
 * into Markdown.
 */
import { type Document, type Paragraph, paragraphPlainText } from '#domain/document'
import { documentToMarkdown } from '#domain/exchange'

export const styleGuideTitle = 'Style guide'

/** The note in which the writer says how this text is to be written. */
const styleNote = ({ paragraphs, notes = [] }: Document): Paragraph | undefined =>
  notes
    .flatMap((id) => paragraphs[id] ?? [])
    .find((note) => paragraphPlainText(note, 'title').toLowerCase().includes(styleGuideTitle.toLowerCase()))

export function styleGuide(document: Document): string | undefined {
  const children = styleNote(document)?.order?.flatMap((id) => document.paragraphs[id] ?? []) ?? []
  // Blank Markdown counts as no guide, just like a missing note or one without children.
  return children.length > 0 ? documentToMarkdown(document, { paragraphs: children }).trim() || undefined : undefined
}

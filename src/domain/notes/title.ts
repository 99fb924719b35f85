import { type Paragraph, paragraphPlainText } from '#domain/document'

/** What a note is called: by its own title, else by what it was written about. */
export function noteDisplayTitle(note: Paragraph, linked?: Paragraph): string {
  const own = paragraphPlainText(note, 'title').trim()
  if (own || !linked) return own
  return paragraphPlainText(linked, 'title').trim() || paragraphPlainText(linked).trim()
}

import { type Paragraph, paragraphPlainText } from '#domain/document'

/** What a note is called: by its own title, else by what it was written about. */
export function noteDisplayTitle(note: Paragraph, linked?: Paragraph): string {
  const own = paragraphPlainText(note, 'title').trim()
  if (own || !linked) return own
  return paragraphPlainText(linked, 'title').trim() || paragraphPlainText(linked).trim()
}

export const longestTitle = 60

/** The first words of a text, as the name of what comes of it. */
export function titleFromText(text: string): string {
  const [first = ''] = text.split('\n').flatMap((line) => line.trim() || [])
  return first.length > longestTitle ? `${first.slice(0, longestTitle).replace(/\s+\S*$/, '')}…` : first
}

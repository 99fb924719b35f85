/*
 * Appends the footnotes to the order of a copy of the document, each with a smaller format of its
 * own; the document passed in is left unchanged.
 */
import { type Document, type ElementFormat, footnoteLabels } from '#domain/document'

const noteFormat: ElementFormat = { fontScale: 0.85, lineHeight: 1.45, indent: 3, width: 72, spaceBefore: 0.4 }
const spaceBeforeFirst = 3

/** The document with its footnotes behind the text, in the order of their numbers. */
export function withEndnotes(document: Document): Document {
  // Labels without a paragraph are dropped, since the copy below needs one for each id.
  const ids = Object.keys(footnoteLabels(document)).filter((id) => document.paragraphs[id])
  if (ids.length === 0) return document
  // Only the first note gets the wide gap that parts the notes from the text.
  const notes = ids.map((id, index) => {
    const format = index === 0 ? { ...noteFormat, spaceBefore: spaceBeforeFirst } : noteFormat
    return [id, { ...document.paragraphs[id]!, format }] as const
  })
  return {
    ...document,
    order: [...document.order, ...ids],
    paragraphs: { ...document.paragraphs, ...Object.fromEntries(notes) },
  }
}

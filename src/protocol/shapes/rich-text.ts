/*
 * Checks formatted text: a string with optional ranges, each holding two positions and its marks.
 * A fault comes back as a message; undefined means the value fits.
 */
import type { Attributes, RichText } from '#domain/document'
import { list, object, optional, position, record, type Shape, text } from '../shape'

/** Marks that say something by their text, which pages and PDFs read without looking twice. */
const textMarks = new Set([
  'highlight',
  'text-color',
  'link',
  'paragraph-link',
  'production-tagging',
  'fact-id',
  'mention',
  'tag',
  'container-ref',
  'footnote',
  'citation',
  'ins-revision',
  'del-revision',
  'revised-mark',
  'fdx-revision',
  'by',
])

export const attributes: Shape<Attributes> = {
  fault(value) {
    const fault = object.fault(value)
    if (fault) return fault
    for (const [mark, given] of Object.entries(value as Attributes)) {
      // A falsy value passes even for a text mark. A fault found in `link` is returned with
      // `.link` in front, so the message names the mark.
      const inner = textMarks.has(mark) && given ? text.fault(given) : undefined
      if (inner) return `.${mark}${inner}`
    }
  },
}

export const richText: Shape<RichText> = record({
  text,
  ranges: optional(list(record({ start: position, end: position, attrs: attributes }))),
})

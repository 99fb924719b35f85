/*
 * Reads a Markdown text with footnotes into paragraphs, sets the footnotes apart and writes them
 * as Markdown again, which has to give the same text.
 */
import { expect, test } from 'vitest'
import { newDocument } from '#domain/document/builders'
import { documentToMarkdown } from './document-text'
import { NamedFootnotes, withFootnotesApart } from './footnote-reader'
import { textToParagraphs } from './text-reader'

test('footnotes come back from the Markdown that they were written to', () => {
  const markdown =
    'Late.[^1] **Very**[^2] late, [^9] says nobody, and \\[^1] stays.\n\n[^1]: By a day.\n[^2]: Or *two*, see \\[^1].'
  const { text, footnotes } = withFootnotesApart(
    textToParagraphs(markdown, { defaultKind: 'general', footnotes: new NamedFootnotes(markdown) }),
  )
  expect(text.map(({ content }) => content?.text)).toEqual(['Late.* Very* late, [^9] says nobody, and [^1] stays.'])
  expect(footnotes.map(({ content }) => content?.text)).toEqual(['By a day.', 'Or two, see [^1].'])
  const { paragraphs, order } = newDocument('quorvel', [...text, ...footnotes])
  // The text is one paragraph, so its id comes first and the footnotes' ids follow.
  const document = { paragraphs, order: order.slice(0, 1), footnotes: order.slice(1) }
  // Nothing explains `[^9]`, so it is read as plain text and leaves with a backslash, the one
  // difference.
  expect(documentToMarkdown(document)).toBe(markdown.replace('[^9]', '\\[^9]'))
})

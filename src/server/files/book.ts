import {
  buildDocumentFormat,
  type Document,
  type ElementFormat,
  effectiveFormat,
  emptyRichText,
  type Paragraph,
  paragraphsOfOrder,
  richTextRuns,
} from '#domain/document'
import { withoutControls } from '#domain/exchange/xml'
import type { Id } from '#domain/ids'
import type { TextStyle } from '#domain/layout'
import { markStyle } from '#print'

/** A text on its way to a file that is laid out by whoever opens it. */
export interface Book {
  id: Id
  title: string
  author: string
  /** Who takes it out. */
  writer: string
  /** As browsers name it: "en", "fr". */
  language: string
  document: Document
  readImage: (imageKey: string) => Uint8Array | undefined
}

export interface BookRun extends TextStyle {
  text: string
  /** The note that the reader is sent to. */
  footnote?: Id
}

/** What stands there; what was struck out of a version that shows its changes doesn't. */
export const bookRuns = ({ content }: Paragraph): BookRun[] =>
  richTextRuns(content ?? emptyRichText).flatMap(({ text, attrs }) => {
    if (attrs.del) return []
    const shown = withoutControls(attrs['upper-case'] ? text.toUpperCase() : text)
    return { ...markStyle(attrs), text: shown, footnote: attrs.footnote }
  })

export const bookParagraphs = ({ document }: Book): Paragraph[] =>
  paragraphsOfOrder({ document }).filter(({ del }) => !del)

/** How its text stands: what was said of all paragraphs of its kind, and of this one. */
export function bookFormat({ document }: Book): (paragraph: Paragraph) => ElementFormat {
  const { elements } = buildDocumentFormat('quorvel', document)
  return (paragraph) => effectiveFormat(paragraph, elements[paragraph.kind])
}

/** Of a line of text as the page has it; double spacing is 2. */
export const usualLine = 1.45

/** The level of a heading from 1 to 4; nothing for other text. */
export const headingLevel = ({ kind }: Paragraph): number | undefined =>
  Number(/^heading-([1-4])$/.exec(kind)?.[1]) || undefined

const pictureTypes = { png: 'png', jpg: 'jpg', jpeg: 'jpg', gif: 'gif' } as const

/** A picture that can still be had, with what its name says of its kind. */
export function bookPicture({ readImage }: Book, { imageKey = '' }: Paragraph) {
  const type = pictureTypes[imageKey.split('.').at(-1)?.toLowerCase() as keyof typeof pictureTypes]
  const content = type && readImage(imageKey)
  return content && { type, content }
}

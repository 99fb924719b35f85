import {
  citedSourcesOf,
  type Document,
  emptyRichText,
  footnoteIdsOf,
  joinRichTexts,
  markRange,
  newParagraph,
  ownWords,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  type RichText,
  richTextRuns,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { insertOps, type ParagraphOp } from '#domain/operations'
import { citation } from './source-text'

/** What a reference says of a source beside its title. */
export interface SourceFacts {
  authors?: readonly string[]
  year?: string
  publisher?: string
  url?: string
}

/** Where words come from: a source, and a place in it. */
export interface Citation {
  sourceId: Id
  locator?: string
}

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of a note that is a book, a page or a conversation that others are quoted from. */
    source?: SourceFacts
    /** Of a quotation in a note, and of a footnote that cites in the writer's own words. */
    sourceId?: Id
    locator?: string
  }
}

export const citationStyles = ['chicago', 'apa', 'mla'] as const
export type CitationStyle = (typeof citationStyles)[number]

export function citationStyle({ format }: Pick<Document, 'format'>): CitationStyle | undefined {
  const chosen = format?.['citationStyle']
  return citationStyles.find((style) => style === chosen)
}

const isSource = (paragraph: Paragraph | undefined): paragraph is Paragraph => paragraph?.source !== undefined

const sign = '*'

/** What is written to cite a source: a sign in place of all that is known of it, and the place in it. */
export const citationText = ({ sourceId, locator }: Citation): RichText => ({
  text: locator ? `${sign}, ${locator}` : sign,
  ranges: [{ start: 0, end: sign.length, attrs: { citation: sourceId } }],
})

/** Cites a source at a place of a footnote. What stands around it goes on with a blank, or as a sentence of its own. */
export function citeOps({ id, content = emptyRichText }: Paragraph, offset: number, citing: Citation): ParagraphOp[] {
  const before = /[^\s([“"]$/.test(content.text.slice(0, offset)) ? ' ' : ''
  const after = /^[\p{L}\p{N}]/u.test(content.text.slice(offset)) ? '. ' : ''
  const text = joinRichTexts('', [{ text: before }, citationText(citing), { text: after }])
  return [['change-content', { id, parentOrder: ['document', 'footnotes'], textOps: insertOps(offset, text) }]]
}

/** A new footnote that cites. */
export const citingFootnote = (withId: Id, citing: Citation): Paragraph =>
  newParagraph('footnote', { withId, content: citationText(citing) })

const gone: RichText = { text: '?' }

/** Pieces of a text as they stand in it, and as they are read. */
type Piece = [length: number, read: RichText]

function piecesOf({ paragraphs, format }: Cited, content: RichText): Piece[] {
  const style = citationStyle({ format })
  return richTextRuns(content).map(({ text, attrs: { citation: sourceId, ...attrs } }) => {
    const source = sourceId ? paragraphs[sourceId] : undefined
    const read = !sourceId ? { text } : isSource(source) ? citation(source, { style }) : gone
    return [text.length, markRange(read, 0, read.text.length, attrs)]
  })
}

type Cited = Pick<Document, 'paragraphs' | 'format'>

const lastRead = new WeakMap<Paragraph, { from: readonly unknown[]; paragraph: Paragraph }>()

/** A footnote as it is read, with all that is known of the sources that it cites. The same one while they don't change. */
export function withCitations(document: Cited, paragraph: Paragraph): Paragraph {
  const { content } = paragraph
  if (!content?.ranges?.some(({ attrs }) => attrs.citation)) return paragraph
  const from = [citationStyle(document), ...citedSourcesOf(paragraph).map((id) => document.paragraphs[id])]
  const known = lastRead.get(paragraph)
  if (known?.from.every((each, index) => each === from[index])) return known.paragraph
  const texts = piecesOf(document, content).map(([, text]) => text)
  const written = { ...paragraph, content: joinRichTexts('', texts) }
  lastRead.set(paragraph, { from, paragraph: written })
  return written
}

/** Where a span that was found in a footnote as it is read stands in what is written there. */
export function spanInText(document: Cited, content: RichText, { offset, length }: { offset: number; length: number }) {
  let [written, passed] = [0, 0]
  let [start, end] = [0, 0]
  for (const [own, { text }] of piecesOf(document, content)) {
    const isSign = own !== text.length
    const within = (place: number) => Math.min(place - passed, text.length)
    if (offset >= passed) start = written + (isSign ? 0 : within(offset))
    if (offset + length > passed) end = written + (isSign ? own : within(offset + length))
    written += own
    passed += text.length
  }
  return { offset: start, length: end - start }
}

const footnotesOf = (document: Document, paragraphs: readonly Paragraph[]): Paragraph[] =>
  paragraphsOfOrder({ document }, undefined, [...new Set(paragraphs.flatMap(footnoteIdsOf))])

/** The sources that a document's footnotes cite, each once. */
export const citedSources = (document: Document): Paragraph[] =>
  paragraphsOfOrder({ document }, undefined, [
    ...new Set(paragraphsOfOrder({ document }, ['document', 'footnotes']).flatMap(citedSourcesOf)),
  ])

/** The sources that a text cites, as a list behind it; nothing for a text without any. */
export function referenceList(document: Document, paragraphs: readonly Paragraph[]): Paragraph[] {
  const ids = new Set(footnotesOf(document, paragraphs).flatMap(citedSourcesOf))
  const style = citationStyle(document)
  const entries = [...ids]
    .map((id) => paragraphById({ document }, id))
    .filter(isSource)
    .map((source) => ({ id: source.id, content: citation(source, { style }) }))
    .sort((a, b) => a.content.text.localeCompare(b.content.text))
  if (entries.length === 0) return []
  return [
    newParagraph('heading-1', { withId: 'references', content: { text: ownWords(document).say('References') } }),
    ...entries.map(({ id, content }) => newParagraph('general', { withId: `reference-${id}`, content })),
  ]
}

/** The document as it leaves the application: footnotes say what they cite, and the list of that stands behind the text. */
export function withReferences(document: Document): Document {
  const paragraphs = paragraphsOfOrder({ document })
  const footnotes = footnotesOf(document, paragraphs).filter((each) => withCitations(document, each) !== each)
  const added = referenceList(document, paragraphs)
  const changed = [...footnotes.map((each) => withCitations(document, each)), ...added]
  if (changed.length === 0) return document
  return {
    ...document,
    order: [...document.order, ...added.map(({ id }) => id)],
    paragraphs: { ...document.paragraphs, ...Object.fromEntries(changed.map((each) => [each.id, each])) },
  }
}

import {
  type Document,
  type DocumentState,
  emptyRichText,
  footnoteIdsOf,
  joinRichTexts,
  newParagraph,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  type RichText,
} from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { deleteOps, insertOps, type ParagraphOp } from '#domain/operations'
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
    /** Of a quotation in a note, and of a footnote that cites. */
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

/** What a footnote begins with that cites. */
function cited(state: DocumentState, { sourceId, locator }: Partial<Citation>, style?: CitationStyle): RichText {
  const source = paragraphById(state, sourceId)
  return isSource(source) ? citation(source, { style, suffix: locator }) : emptyRichText
}

/** Another citation in place of the one that a footnote begins with. What was written by hand stays. */
function reciteOps({ id, content = emptyRichText }: Paragraph, before: RichText, after: RichText): ParagraphOp[] {
  if (equal(before, after)) return []
  const isThere = before.text !== '' && content.text.startsWith(before.text)
  // Somebody has put it in their own words.
  if (before.text !== '' && !isThere) return []
  const gap = before.text === '' && content.text !== '' ? '. ' : ''
  const textOps = [...(isThere ? deleteOps(0, before) : []), ...insertOps(0, joinRichTexts('', [after, { text: gap }]))]
  return [['change-content', { id, parentOrder: ['document', 'footnotes'], textOps }]]
}

/** Has a footnote cite a source, in front of what it says itself. */
export function citeOps(state: DocumentState, footnote: Paragraph, { sourceId, locator }: Citation): ParagraphOp[] {
  const style = state.document && citationStyle(state.document)
  const old = { sourceId: footnote.sourceId, locator: footnote.locator }
  return [
    ...reciteOps(footnote, cited(state, footnote, style), cited(state, { sourceId, locator }, style)),
    ['set-fields', { id: footnote.id, old, new: { sourceId, locator } }],
  ]
}

/** The words of a new footnote that cites. */
export const citingFootnote = (state: DocumentState, withId: Id, { sourceId, locator }: Citation): Paragraph =>
  newParagraph('footnote', {
    withId,
    content: cited(state, { sourceId, locator }, state.document && citationStyle(state.document)),
    sourceId,
    ...(locator && { locator }),
  })

/** After a change of a source or of the style: every footnote that cites says the new words. */
export function followSourcesOps(before: DocumentState, after: DocumentState): ParagraphOp[] {
  const [oldStyle, newStyle] = [before, after].map(({ document }) => document && citationStyle(document))
  return paragraphsOfOrder(before, ['document', 'footnotes']).flatMap((footnote) =>
    footnote.sourceId ? reciteOps(footnote, cited(before, footnote, oldStyle), cited(after, footnote, newStyle)) : [],
  )
}

/** The sources that a text cites, as a list behind it; nothing for a text without any. */
export function referenceList(document: Document, paragraphs: readonly Paragraph[]): Paragraph[] {
  const state = { document }
  const footnotes = paragraphsOfOrder(state, undefined, [...new Set(paragraphs.flatMap(footnoteIdsOf))])
  const ids = new Set(footnotes.flatMap(({ sourceId }) => sourceId ?? []))
  const style = citationStyle(document)
  const entries = [...ids]
    .map((id) => paragraphById(state, id))
    .filter(isSource)
    .map((source) => ({ id: source.id, content: citation(source, { style }) }))
    .sort((a, b) => a.content.text.localeCompare(b.content.text))
  if (entries.length === 0) return []
  return [
    newParagraph('heading-1', { withId: 'references', content: { text: 'References' } }),
    ...entries.map(({ id, content }) => newParagraph('general', { withId: `reference-${id}`, content })),
  ]
}

/** The document with its list of references behind the text, for files that leave the application. */
export function withReferences(document: Document): Document {
  const added = referenceList(document, paragraphsOfOrder({ document }))
  if (added.length === 0) return document
  return {
    ...document,
    order: [...document.order, ...added.map(({ id }) => id)],
    paragraphs: { ...document.paragraphs, ...Object.fromEntries(added.map((each) => [each.id, each])) },
  }
}

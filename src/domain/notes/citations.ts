import {
  type Document,
  type DocumentState,
  emptyRichText,
  footnoteIdsOf,
  joinRichTexts,
  newParagraph,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  paragraphsOfOrder,
  type RichText,
} from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { deleteOps, insertOps, type ParagraphOp } from '#domain/operations'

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
  locator?: string | undefined
}

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of a note that is a book, a page or a conversation that others are quoted from. */
    source?: SourceFacts | undefined
    /** Of a quotation in a note, and of a footnote that cites. */
    sourceId?: Id | undefined
    locator?: string | undefined
  }
}

export const citationStyles = ['chicago', 'apa', 'mla'] as const
export type CitationStyle = (typeof citationStyles)[number]

export function citationStyle({ format }: Pick<Document, 'format'>): CitationStyle | undefined {
  const chosen = format?.['citationStyle']
  return citationStyles.find((style) => style === chosen)
}

type Part = RichText | string | undefined | false

/** Parts in a row; a sign that one ends with isn't doubled by what joins it to the next. */
function joined(parts: readonly Part[], separator: string): RichText {
  const texts = parts.flatMap((part) => {
    const text = typeof part === 'string' ? { text: part.trim() } : part
    return text ? (text.text ? [text] : []) : []
  })
  return texts.reduce<RichText>((all, text, index) => {
    if (index === 0) return text
    const repeated = all.text.endsWith(separator[0]!) ? separator.slice(1) : separator
    return joinRichTexts(repeated, [all, text])
  }, emptyRichText)
}

interface CitationOptions {
  style?: CitationStyle | undefined
  prefix?: string
  suffix?: string | undefined
}

/** A source as a reference has it: who wrote it, when, its title and where it can be had. */
export function citation(source: Paragraph, { style, prefix = '', suffix = '' }: CitationOptions = {}): RichText {
  const { authors = [], year = '', publisher, url } = source.source ?? {}
  const name = paragraphPlainText(source, 'title').trim()
  const title: RichText | undefined = name
    ? { text: name, ranges: [{ start: 0, end: name.length, attrs: { i: true } }] }
    : undefined
  const people = authors.join(', ')
  const address = url !== name && url
  const inBrackets = year && `(${year})`
  const body =
    style === 'chicago'
      ? joined([people, title, joined([publisher, year], ', '), address], '. ')
      : style === 'mla'
        ? joined([people, title, joined([publisher, year, address], ', ')], '. ')
        : joined([joined([people, inBrackets], ' '), title, publisher, address], '. ')
  return joinRichTexts('', [{ text: prefix }, body, { text: suffix && `, ${suffix}` }])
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

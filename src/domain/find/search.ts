import type { Document, ElementKind, OrderPath, Paragraph } from '#domain/document'
import { orderIds, paragraphById } from '#domain/document'
import type { Id } from '#domain/ids'
import { spanInText, withCitations } from '#domain/notes/citations'
import { type FieldMatches, paragraphMatcher, type Query } from './matcher'

/** A list of texts: one of the document's orders, or texts that stand outside the document. */
export type SearchedSection = { id: string } & ({ orderPath: OrderPath } | { texts: readonly Paragraph[] })

export interface SearchRequest {
  query: Query
  sections: readonly SearchedSection[]
  /** Elements that are passed over. */
  withoutKinds: readonly ElementKind[]
}

/** A paragraph that holds the query. */
export interface FoundText {
  section: string
  id: Id
  kind: ElementKind
  matches: FieldMatches
}

const paragraphsAtOnce = 50

/** What a footnote cites is found by its words, and stands where it is cited. */
function matcherWithCitations(document: Document, query: Query): (paragraph: Paragraph) => FieldMatches | undefined {
  const matchesIn = paragraphMatcher(query)
  return (paragraph) => {
    const read = withCitations(document, paragraph)
    const found = matchesIn(read)
    const { content } = paragraph
    if (read === paragraph || !content || !found?.['content']) return found
    const places = found['content'].map((match) => spanInText(document, content, match))
    // Several in what is cited stand in one place.
    return { ...found, content: places.filter(({ offset }, index) => offset !== places[index - 1]?.offset) }
  }
}

/** Looks through the sections in their order; after every few paragraphs it says what they held. */
export function* searchDocument(
  document: Document,
  { query, sections, withoutKinds }: SearchRequest,
): Generator<readonly FoundText[], void> {
  const state = { document }
  const matchesIn = matcherWithCitations(document, query)
  const skipped = new Set(withoutKinds)
  for (const section of sections) {
    const texts = 'texts' in section ? section.texts : orderIds(state, section.orderPath)
    for (let start = 0; start < texts.length; start += paragraphsAtOnce)
      yield texts.slice(start, start + paragraphsAtOnce).flatMap((text): FoundText[] => {
        const paragraph = typeof text === 'string' ? paragraphById(state, text) : text
        const matches = paragraph && !skipped.has(paragraph.kind) && matchesIn(paragraph)
        return matches ? [{ section: section.id, id: paragraph.id, kind: paragraph.kind, matches }] : []
      })
  }
}

import {
  type Document,
  descendantIds,
  documentWithout,
  type Edition,
  emptyRichText,
  newDocument,
  newParagraph,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { notesOrder } from '#domain/notes'

/** What people get who are given a copy to begin with; all that isn't said stays in it. */
export interface HandoutParts {
  includeNotes?: boolean
  includeSynopsis?: boolean
  includeScript?: boolean
}

/** Text that a file had beside the script may be a note or a synopsis. */
function withoutSynopsis({ synopsis: _scene, aside: _beside, ...paragraph }: Paragraph): Paragraph {
  return paragraph.kind === 'outline/beat' ? { ...paragraph, content: emptyRichText } : paragraph
}

/** Where the text is left out, the beats that it told each wait with an empty heading. */
function withEmptyText(edition: Edition, document: Document, cut: Document): Document {
  const told = new Set(document.order.map((id) => document.paragraphs[id]?.beatId))
  const kind = edition === 'quorvel' ? 'heading-1' : 'scene'
  const headings = (document.outline?.beats ?? [])
    .filter((id) => told.has(id))
    .map((beatId) => newParagraph(kind, { beatId, beatHeading: true }))
  const { order, paragraphs } = newDocument(edition, headings)
  const { pageLock: _pages, ...rest } = cut
  return { ...rest, order, paragraphs: { ...cut.paragraphs, ...paragraphs } }
}

/** The document as others get it to write on: what is left out can't be read in it by anybody. */
export function handout(edition: Edition, document: Document, parts: HandoutParts): Document {
  const { includeNotes = true, includeSynopsis = true, includeScript = true } = parts
  const withInner = (ids: readonly Id[]) => ids.flatMap((id) => [id, ...descendantIds({ document }, id)])
  const notes = includeNotes ? [] : paragraphsOfOrder({ document }, notesOrder).map(({ id }) => id)
  const texts = includeScript ? [] : [...document.order, ...(document.footnotes ?? [])]
  const cut = documentWithout(document, {
    scriptVisible: includeScript,
    beatsVisible: true,
    shown: true,
    includedNotes: new Set(),
    excludedNotes: new Set(notes),
    removedParagraphs: new Set(withInner([...notes, ...texts])),
  })
  const paragraphs = Object.values(cut.paragraphs).map((paragraph) => {
    const shown = includeSynopsis ? paragraph : withoutSynopsis(paragraph)
    const { aside: _beside, ...withoutAside } = shown
    return includeNotes ? shown : withoutAside
  })
  const left: Document = { ...cut, paragraphs: Object.fromEntries(paragraphs.map((each) => [each.id, each])) }
  return includeScript ? left : withEmptyText(edition, document, left)
}

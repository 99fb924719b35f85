import {
  childOrder,
  type Document,
  type Edition,
  mainOrder,
  type OrderPath,
  paragraphPlainText,
  paragraphsOfOrder,
} from '#domain/document'
import type { Id } from '#domain/ids'

export type SectionKind = 'script' | 'notes' | 'stash' | 'alternates' | 'footnotes' | 'blocks' | 'board'

/** A list of paragraphs that people know as a part of the document. */
export interface DocumentSection {
  kind: SectionKind
  orderPath: OrderPath
  /** The paragraph that the list belongs to: a note, an item of the stash, a paragraph with other wordings. */
  ownerId?: Id
  /** What the writer calls it: a note's title, a stash item's name, the beginning of a paragraph; may be empty. */
  name?: string
}

const notesOrder: OrderPath = ['document', 'notes']
const stashOrder: OrderPath = ['document', 'stash']

const beginning = (text: string) => (text.length > 64 ? `${text.slice(0, 63).trimEnd()}…` : text)

const boardLists = ['beats', 'storylines', 'characters', 'locations'] as const

/** The sections of a document as its edition shows them; without an edition those of both. */
export function documentSections(document: Document, edition?: Edition): DocumentSection[] {
  const state = { document }
  const isShown = (own: Edition) => edition === undefined || edition === own
  return [
    { kind: 'script', orderPath: mainOrder },
    ...paragraphsOfOrder(state, notesOrder).map((note): DocumentSection => {
      return {
        kind: 'notes',
        orderPath: childOrder(note.id),
        ownerId: note.id,
        name: paragraphPlainText(note, 'title'),
      }
    }),
    ...paragraphsOfOrder(state, stashOrder).map(({ id, name = '' }): DocumentSection => {
      return { kind: 'stash', orderPath: childOrder(id), ownerId: id, name }
    }),
    ...paragraphsOfOrder(state).flatMap((paragraph): DocumentSection[] => {
      const { id, alts } = paragraph
      const name = beginning(paragraphPlainText(paragraph))
      return alts?.length ? [{ kind: 'alternates', orderPath: childOrder(id, 'alts'), ownerId: id, name }] : []
    }),
    ...(isShown('quorvel')
      ? ([
          { kind: 'footnotes', orderPath: ['document', 'footnotes'] },
          { kind: 'blocks', orderPath: ['document', 'outline', 'beats'] },
        ] as const)
      : []),
    ...(isShown('velmorapro')
      ? boardLists.map((list): DocumentSection => ({ kind: 'board', orderPath: ['document', 'outline', list] }))
      : []),
  ]
}

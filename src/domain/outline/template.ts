import { type Document, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { allBeats, namedBeginnings, readBoard } from './board'

/** The plan of a story as a template keeps it. Who works on which part of it is a matter of that script. */
export function templateBeats(document: Document): Paragraph[] {
  const board = readBoard({ document })
  const names = namedBeginnings(board.acts)
  const waiting = new Set(board.inbox)
  return paragraphsOfOrder({ document }, undefined, allBeats(board)).map(({ id, kind, title, content, role }) => ({
    id,
    kind,
    ...(title && { title }),
    ...(content && { content }),
    ...(names.has(id) && { act: names.get(id)! }),
    ...(role && { role }),
    ...(waiting.has(id) && { inbox: true }),
  }))
}

import {
  childOrder,
  citedSourcesOf,
  type Document,
  footnoteLabels,
  mainOrder,
  type Paragraph,
  paragraphsOfOrder,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { notesOrder } from './tree'

/** Note → the paragraphs that point to it, in the order of the document. */
export type NoteReferences = Readonly<Record<Id, readonly Id[]>>

function* targetsOf(paragraph: Paragraph): Generator<Id> {
  for (const field of richtextKeys(paragraph))
    for (const { attrs } of richTextOf(paragraph, field)?.ranges ?? [])
      if (attrs['paragraph-link']) yield attrs['paragraph-link']
  yield* citedSourcesOf(paragraph)
  for (const [id, refers] of Object.entries(paragraph.references ?? {})) if (refers) yield id
}

/** What the script, its beats and the notes themselves say of notes. */
export function noteReferences(document: Document): NoteReferences {
  const state = { document }
  const notes = new Set(document.notes)
  const found: Record<Id, Id[]> = {}
  const read = (paragraphs: readonly Paragraph[]) => {
    for (const paragraph of paragraphs)
      for (const target of new Set(targetsOf(paragraph)))
        if (notes.has(target)) (found[target] ??= []).push(paragraph.id)
  }
  if (notes.size === 0) return found
  read(paragraphsOfOrder(state, mainOrder))
  // One whose number was deleted is seen nowhere.
  read(paragraphsOfOrder(state, undefined, Object.keys(footnoteLabels(document))))
  read(paragraphsOfOrder(state, ['document', 'outline', 'beats']))
  for (const id of paragraphsOfOrder(state, notesOrder).map((note) => note.id))
    read(paragraphsOfOrder(state, childOrder(id)))
  return found
}

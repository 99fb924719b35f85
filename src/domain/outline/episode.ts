import {
  currentMigration,
  type Document,
  type DocumentState,
  newParagraph,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  remapParagraphLinks,
} from '#domain/document'
import { type Id, newId } from '#domain/ids'
import { newBeat } from './beat-ops'
import { type StoryElementKind, storyElementKinds } from './story-elements'

/**
 * The script of one episode, as the outline of its series begins it: a heading for each of its beats, the elements of
 * the story that they refer to, and the look of the series' own document.
 */
export function episodeDocument(state: DocumentState, beatIds: readonly Id[]): Document {
  const { format, customElements } = state.document ?? { paragraphs: {}, order: [] }
  const beats = beatIds.flatMap((id) => paragraphById(state, id) ?? [])
  const referred = new Set(beats.flatMap(({ references = {} }) => Object.keys(references)))
  const elements = Object.keys(storyElementKinds).map((kind): [string, Paragraph[]] => [
    kind,
    paragraphsOfOrder(state, ['document', 'outline', kind as StoryElementKind]).filter(({ id }) => referred.has(id)),
  ])
  const all = [...beats, ...elements.flatMap(([, list]) => list)]
  const copies: Record<Id, { id: Id }> = Object.fromEntries(all.map(({ id }) => [id, { id: newId() }]))
  const copy = ({ act: _act, actId: _in, ...paragraph }: Paragraph): Paragraph => ({
    ...remapParagraphLinks(paragraph, copies, { allowMissing: true }),
    id: copies[paragraph.id]!.id,
  })
  // Nobody can write in a script without a line.
  const own = beats.length > 0 ? beats.map(copy) : [newBeat()]
  const script = own.map(({ id }) => newParagraph('scene', { beatId: id, beatHeading: true }))
  const paragraphs = [...script, ...own, ...elements.flatMap(([, list]) => list.map(copy))]
  return {
    paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
    order: script.map(({ id }) => id),
    outline: {
      beats: own.map(({ id }) => id),
      ...Object.fromEntries(elements.map(([kind, list]) => [kind, list.map(({ id }) => copies[id]!.id)])),
    },
    ...(format && { format }),
    ...(customElements && { customElements }),
    migration: currentMigration,
  }
}

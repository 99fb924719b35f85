import {
  type DocumentState,
  mainOrder,
  newParagraph,
  type OrderPath,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  previousId,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { canReturnStash, stashParagraphsOps, unstashOps } from './stash'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of the line that stands for an omitted scene: the item of the stash that holds it. */
    omittedItemId?: Id
  }
}

/** The scene that a line stands for, in the stash; nothing once it was deleted there. */
export const omittedScene = (state: DocumentState, { omittedItemId }: Paragraph): Paragraph | undefined =>
  paragraphById(state, omittedItemId)

interface OmittedFields {
  itemId: Id
  placeholderId: Id
  createdAt?: number
  authorId?: Id | undefined
}

/**
 * Takes a scene out of the script. A line with its number stays in its place, so that those who work with the numbers
 * know of it; the scene itself waits in the stash.
 */
export function omitSceneOps(
  state: DocumentState,
  headingId: Id,
  { itemId, placeholderId, ...fields }: OmittedFields,
  orderPath: OrderPath = mainOrder,
): ParagraphOp[] | undefined {
  const paragraphs = paragraphsOfOrder(state, orderPath)
  const start = paragraphs.findIndex(({ id }) => id === headingId)
  const heading = paragraphs[start]
  if (heading?.kind !== 'scene' || heading.omitted) return undefined
  const next = paragraphs.findIndex(({ kind }, index) => index > start && kind === 'scene')
  const scene = paragraphs.slice(start, next < 0 ? undefined : next)
  const [, stashing] = stashParagraphsOps(
    state,
    { ...fields, withId: itemId, omitted: true, beatIds: scene.flatMap(({ beatId }) => beatId ?? []) },
    { orderPath, ids: scene.map(({ id }) => id) },
  )
  const lockedPage = scene.findLast((paragraph) => paragraph.lockedPage !== undefined)?.lockedPage
  const placeholder = newParagraph('scene', {
    withId: placeholderId,
    content: { text: 'OMITTED' },
    omitted: true,
    omittedItemId: itemId,
    ...(heading.sceneNumber && { sceneNumber: heading.sceneNumber }),
    ...(lockedPage !== undefined && { lockedPage }),
  })
  const before = previousId(state, orderPath, headingId)
  return [
    ...stashing,
    ['insert-paragraphs-after', { ...(before && { after: before }), orderPath, paragraphs: [placeholder] }],
  ]
}

/**
 * Brings an omitted scene back, and the line that stood for it goes. Unless it is put elsewhere it returns to that line;
 * without one to where it was, or to the end.
 */
export function unomitSceneOps(
  state: DocumentState,
  item: Paragraph,
  place?: { orderPath: OrderPath; after: Id | undefined },
): ParagraphOp[] {
  const script = paragraphsOfOrder(state)
  const placeholder = script.find(({ omittedItemId }) => omittedItemId === item.id)
  const before = canReturnStash(state, item) ? item.previousId || undefined : script.at(-1)?.id
  const { orderPath, after } = place ?? { orderPath: mainOrder, after: placeholder?.id ?? before }
  const returning = unstashOps(state, item, orderPath, after)
  return placeholder
    ? [...returning, ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: [placeholder] }]]
    : returning
}

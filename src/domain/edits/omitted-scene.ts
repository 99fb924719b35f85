import {
  childOrder,
  type DocumentState,
  mainOrder,
  newParagraph,
  type OrderPath,
  type Paragraph,
  paragraphsOfOrder,
  previousId,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { applyOps, handOver, type ParagraphOp } from '#domain/operations'
import { canReturnStash, unstashOps } from './stash'
import { stashOrder, stashParagraphsOps } from './stashed'

interface OmittedFields {
  itemId: Id
  placeholderId: Id
  createdAt?: number
  authorId?: Id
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
  const { sceneNumber, lockedPage, beatId } = heading
  const placeholder = newParagraph('scene', {
    withId: placeholderId,
    content: { text: 'OMITTED' },
    omitted: true,
    omittedItemId: itemId,
    ...(sceneNumber && { sceneNumber }),
    ...(lockedPage !== undefined && { lockedPage }),
    ...(beatId !== undefined && { beatId }),
  })
  const before = previousId(state, orderPath, headingId)
  return [
    ...handOver(scene.slice(1), paragraphs[start + scene.length], orderPath),
    ...stashing,
    ['insert-paragraphs-after', { ...(before && { after: before }), orderPath, paragraphs: [placeholder] }],
  ]
}

/** A beat that has left the script took the line along. Its scenes wait on without the one that comes back before them. */
function leaveBeatOps(state: DocumentState, item: Paragraph): ParagraphOp[] {
  const [heading] = paragraphsOfOrder(state, childOrder(item.id))
  return paragraphsOfOrder(state, stashOrder).flatMap((waiting) => {
    const orderPath = childOrder(waiting.id)
    const lines = paragraphsOfOrder(state, orderPath)
    const place = lines.findIndex(({ omittedItemId }) => omittedItemId === item.id)
    const line = lines[place]
    if (!line) return []
    const { beatId } = heading ?? {}
    return [
      ...handOver([line], lines[place + 1], orderPath),
      ['remove-paragraphs-after', { orderPath, paragraphs: [line] }],
      ...(lines.length > 1
        ? []
        : [['remove-paragraphs-after', { orderPath: stashOrder, paragraphs: [waiting] }] as const]),
      ...(heading && beatId
        ? [['set-fields', { id: heading.id, old: { beatId }, new: { beatId: undefined } }] as const]
        : []),
    ] satisfies ParagraphOp[]
  })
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
  if (!placeholder) {
    const before = canReturnStash(state, item) ? item.previousId || undefined : script.at(-1)?.id
    const alone = leaveBeatOps(state, item)
    return [
      ...alone,
      ...unstashOps(applyOps(state, alone), item, place?.orderPath ?? mainOrder, place ? place.after : before),
    ]
  }
  const index = script.indexOf(placeholder)
  const before = script[index - 1]?.id
  const { orderPath, after } = place ?? { orderPath: mainOrder, after: before }
  const returns = orderPath === mainOrder && (after === before || after === placeholder.id)
  const removal: ParagraphOp = ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: [placeholder] }]
  if (!returns) {
    const left = handOver([placeholder], script[index + 1], mainOrder)
    return [...left, removal, ...unstashOps(applyOps(state, [...left, removal]), item, orderPath, after)]
  }
  const [first] = paragraphsOfOrder(state, childOrder(item.id))
  const returning = unstashOps(applyOps(state, [removal]), item, orderPath, before)
  return [removal, ...returning, ...handOver([placeholder], first, mainOrder)]
}

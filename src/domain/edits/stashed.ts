import {
  childOrder,
  type DocumentState,
  mainOrder,
  newParagraph,
  type OrderPath,
  type Paragraph,
  paragraphById,
  previousId,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of the line that stands for an omitted scene: the item of the stash that holds it. */
    omittedItemId?: Id
  }
}

export const stashOrder: OrderPath = ['document', 'stash']

/** The scene that a line stands for, in the stash; nothing once it was deleted there. */
export const omittedScene = (state: DocumentState, { omittedItemId }: Paragraph): Paragraph | undefined =>
  paragraphById(state, omittedItemId)

export type StashFields = Partial<Paragraph> & { withId?: Id; beatIds: readonly Id[] }

/** What follows an order's place, written down so that the front of the script has a name too. */
const placeBehind = (state: DocumentState, orderPath: OrderPath, id: Id | undefined) =>
  (id && previousId(state, orderPath, id)) ?? (orderPath.length === 2 ? '' : undefined)

/** A new item at the front of the stash, and the move of paragraphs into it. */
export function stashParagraphsOps(
  state: DocumentState,
  fields: StashFields,
  { orderPath = mainOrder, ids }: { orderPath?: OrderPath; ids: readonly Id[] },
): [item: Paragraph, ops: ParagraphOp[]] {
  const place = fields.previousId ?? placeBehind(state, orderPath, ids[0])
  const item = newParagraph('stash-item', { ...fields, ...(place !== undefined && { previousId: place }), order: [] })
  return [
    item,
    [
      ['insert-paragraphs-after', { orderPath: stashOrder, paragraphs: [item] }],
      ...(ids.length
        ? [['paragraphs/move', { ids, fromPath: orderPath, toPath: childOrder(item.id) }] satisfies ParagraphOp]
        : []),
    ],
  ]
}

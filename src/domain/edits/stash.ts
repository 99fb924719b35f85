import {
  childOrder,
  type DocumentState,
  emptyRichText,
  hasColumns,
  hasSelectedText,
  kindOfText,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphsOfOrder,
  type SelectedPart,
  selectedTexts,
  spansLockedPages,
  spanText,
  subRichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { arriveOnPages, deleteOps, insertOps, type ParagraphOp } from '#domain/operations'
import { type StashFields, stashOrder, stashParagraphsOps } from './stashed'

declare module '#domain/document/types' {
  interface Paragraph {
    /**
     * Of a stash item: what stood before its paragraphs in the script, where they can return to. The empty text means
     * the front.
     */
    previousId?: Id
    /** Of a scene that was taken out and kept its number, and of the stash item that holds it. */
    omitted?: true
  }
}

/** What is left of two paragraphs between which everything is gone becomes one. */
function join(state: DocumentState, orderPath: OrderPath, first: SelectedPart, last: SelectedPart): ParagraphOp[] {
  const { id } = first.paragraph
  if (hasColumns(last.paragraph) || hasColumns(first.paragraph)) return []
  if (spansLockedPages(state, [id, last.paragraph.id], orderPath)) return []
  const content = subRichText(last.paragraph.content ?? emptyRichText, last.spans[0]!.end)
  const secondParagraph = { ...last.paragraph, content }
  return [
    [
      'merge',
      { target: id, secondParagraph, parentOrder: orderPath, joinOps: insertOps(first.spans[0]!.start, content) },
    ],
  ]
}

export interface StashedSelection {
  item: Paragraph
  ops: ParagraphOp[]
  /** The paragraphs that left, and the one that stands in their place now. */
  moved: readonly Paragraph[]
  next: Paragraph | undefined
  /** Where the caret goes. */
  caret: { paragraphId: Id; field: string; offset: number }
}

/**
 * Takes selected text out of an order and keeps it in a new item of the stash. Whole paragraphs move there and stay who
 * they are; of one that is selected in part, the part is cut out. `parts` stand one behind the other.
 */
export function stashSelectionOps(
  state: DocumentState,
  { orderPath, parts }: { orderPath: OrderPath; parts: readonly SelectedPart[] },
  fields: Omit<StashFields, 'beatIds'>,
  empty: () => Paragraph,
): StashedSelection | undefined {
  const [first, last] = [parts[0], parts.at(-1)]
  if (!first || !last || !parts.some(hasSelectedText)) return undefined
  const moved = parts.filter(({ isWhole }) => isWhole).map(({ paragraph }) => paragraph)
  const ids = moved.map(({ id }) => id)
  const order = orderIds(state, orderPath)
  const before = order[order.indexOf(first.paragraph.id) - 1]
  const behind = paragraphsOfOrder(state, orderPath, [order[order.indexOf(last.paragraph.id) + 1] ?? ''])[0]

  const place = ids.length === 0 && orderPath.length === 2 ? { previousId: first.paragraph.id } : {}
  const beatIds = moved.flatMap(({ beatId }) => beatId ?? [])
  const [item, ops] = stashParagraphsOps(state, { ...place, ...fields, beatIds }, { orderPath, ids })
  const inside = childOrder(item.id)
  const cut = [...new Set([last, first])].filter((part) => !part.isWhole && hasSelectedText(part))
  for (const part of cut) {
    const kind = kindOfText(part.paragraph, part.spans[0]!.field)
    const copy = newParagraph(kind, { content: selectedTexts(part)[0]! })
    const after = part === last && part !== first ? ids.at(-1) : undefined
    ops.push(['insert-paragraphs-after', { ...(after && { after }), orderPath: inside, paragraphs: [copy] }])
  }
  for (const { paragraph, spans } of cut)
    for (const span of spans) {
      const textOps = deleteOps(span.start, spanText(paragraph, span))
      ops.push(['change-content', { id: paragraph.id, field: span.field, parentOrder: orderPath, textOps }])
    }

  const next = last.isWhole ? behind : last.paragraph
  const result = (paragraphId: Id, offset = 0, field = 'content') => ({
    ...{ item, ops, moved, next },
    caret: { paragraphId, field, offset },
  })
  if (!first.isWhole) {
    if (first !== last && !last.isWhole) ops.push(...join(state, orderPath, first, last))
    return result(first.paragraph.id, first.spans[0]!.start, first.spans[0]!.field)
  }
  if (next) return result(next.id)
  if (before) return result(before)
  const left = empty()
  ops.push(['insert-paragraphs-after', { orderPath, paragraphs: [left] }])
  return result(left.id)
}

/** Whether the place that an item's paragraphs came from is still there. */
export function canReturnStash(state: DocumentState, { previousId: place }: Paragraph): boolean {
  return place !== undefined && (place === '' || orderIds(state).includes(place))
}

/**
 * Puts an item's paragraphs into an order and takes the item away. The beat that went on behind them begins with
 * them again; one that begins before them by now, or behind another beat, stays there.
 */
export function unstashOps(state: DocumentState, item: Paragraph, orderPath: OrderPath, after?: Id): ParagraphOp[] {
  const ids = orderIds(state, childOrder(item.id))
  const all = paragraphsOfOrder(state, orderPath, ids)
  const returning = all.filter(({ beatId }) => beatId)
  const begun = paragraphsOfOrder(state, orderPath).filter(({ beatId }) => beatId)
  const order = orderIds(state, orderPath)
  const place = after ? order.indexOf(after) : -1
  const behind = begun.find(({ id }) => order.indexOf(id) > place)
  const losing = returning.flatMap((paragraph) => {
    if (!begun.some(({ beatId }) => beatId === paragraph.beatId)) return []
    return behind && paragraph === returning.at(-1) && paragraph.beatId === behind.beatId ? behind : paragraph
  })
  return [
    ...losing.map(({ id, beatId }): ParagraphOp => ['set-fields', { id, old: { beatId }, new: { beatId: undefined } }]),
    ...arriveOnPages(all, paragraphsOfOrder(state, orderPath), after),
    ['paragraphs/move', { ids, fromPath: childOrder(item.id), toPath: orderPath, ...(after && { toAfter: after }) }],
    ['remove-paragraphs-after', { orderPath: stashOrder, paragraphs: [item] }],
  ]
}

/** Takes an item away with all that it holds. */
export const deleteStashOps = (state: DocumentState, item: Paragraph): ParagraphOp[] => [
  [
    'remove-paragraphs-after',
    { orderPath: childOrder(item.id), paragraphs: paragraphsOfOrder(state, childOrder(item.id)) },
  ],
  ['remove-paragraphs-after', { orderPath: stashOrder, paragraphs: [item] }],
]

/*
 * Reads from an operation which ids leave one order and enter another, and writes such a shift
 * back into an operation of the same kind. Removals and merges have only a `from`, insertions and
 * splits only a `to`, and moves have both; `withShift` counts on that when it asserts that a side
 * is there. Text and field edits have no shift and pass through unchanged.
 */
import { mainOrder } from '#domain/document/types'
import { blockOrder, neighbourOf, standsBehind } from '../places'
import type { ParagraphOp } from '../types'
import type { Shift } from './orders'

/** What an operation does to the orders, if anything. */
export function shiftOf([kind, params]: ParagraphOp): Shift | undefined {
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      if (params.mapOnly) return undefined
      const place = { path: blockOrder(params), after: params.after }
      const ids = params.paragraphs.map(({ id }) => id)
      if (kind === 'remove-paragraphs-after') return { ids, from: place }
      return { ids, to: place, holdOthers: params.paragraphs.some(({ order }) => order !== undefined) }
    }
    case 'paragraphs/move':
      return {
        ids: params.ids,
        from: { path: params.fromPath ?? mainOrder, after: params.fromAfter },
        to: { path: params.toPath ?? mainOrder, after: params.toAfter },
      }
    case 'split': {
      const { id, secondParagraph, parentOrder = mainOrder, newAfter } = params
      // `newAfter` is absent where the new paragraph directly follows `id`, so the place is worked
      // out from both. Only in that case is the shift marked with `followsText`.
      const to = { path: parentOrder, after: standsBehind(id, newAfter) }
      return { ids: [secondParagraph.id], to, ...(newAfter === undefined && { followsText: true }) }
    }
    case 'merge': {
      const { target, secondParagraph, parentOrder = mainOrder, secondAfter } = params
      return { ids: [secondParagraph.id], from: { path: parentOrder, after: standsBehind(target, secondAfter) } }
    }
    default:
      return undefined
  }
}

/** The same operation with another shift. */
export function withShift([kind, params]: ParagraphOp, { ids, from, to }: Shift): ParagraphOp {
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after': {
      // The place is written as a full `orderPath` below, so the `id` and `field` that may have
      // named the order before are dropped.
      const { id: _id, field: _field, ...rest } = params
      const { path, after } = (to ?? from)!
      // A shift may have lost ids but can't bring new ones, as there would be no paragraph for
      // them. The filter keeps the sequence of `params.paragraphs`, not that of `ids`; an equal
      // count is taken to mean that nothing was lost.
      const paragraphs =
        ids.length === params.paragraphs.length
          ? params.paragraphs
          : params.paragraphs.filter(({ id }) => ids.includes(id))
      return [kind, { ...rest, orderPath: path, after, paragraphs }]
    }
    case 'paragraphs/move':
      return [
        kind,
        { ...params, ids, fromPath: from!.path, fromAfter: from!.after, toPath: to!.path, toAfter: to!.after },
      ]
    case 'split':
      return [kind, { ...params, parentOrder: to!.path, newAfter: neighbourOf(params.id, to!.after) }]
    case 'merge':
      return [kind, { ...params, parentOrder: from!.path, secondAfter: neighbourOf(params.target, from!.after) }]
    default:
      return [kind, params] as ParagraphOp
  }
}

import { emptyRichText } from '#domain/document/rich-text'
import { standsBehind } from './places'
import { deleteOps, insertOps, invertTextOps } from './text-ops'
import type { ParagraphOp } from './types'

/** Where an operation came from says nothing about another one made of it. */
const withoutFlags = ([kind, allParams]: ParagraphOp) => {
  const { remote: _remote, noUndo: _noUndo, squashed: _squashed, givesWay: _givesWay, ...params } = allParams
  return [kind, params] as ParagraphOp
}

/** The operation that takes a complete one back, right after it, made from what it carries. */
export function invertOp(op: ParagraphOp): ParagraphOp {
  const [kind, params] = withoutFlags(op)
  switch (kind) {
    case 'insert-paragraphs-after':
      return ['remove-paragraphs-after', params]
    case 'remove-paragraphs-after': {
      const { were: _were, ...rest } = params
      return ['insert-paragraphs-after', rest]
    }
    case 'change-content':
      return [kind, { ...params, textOps: invertTextOps(params.textOps) }]
    case 'set-fields':
      return [kind, { ...params, old: params.new, new: params.old }]
    case 'split': {
      const { id, cutOps, newAfter, ...rest } = params
      const joinPos = cutOps[0]?.pos
      const joinOps = insertOps(joinPos ?? 0, rest.secondParagraph.content ?? emptyRichText)
      return ['merge', { ...rest, target: id, joinOps, joinPos, secondAfter: newAfter }]
    }
    case 'merge': {
      const { target, joinOps, joinPos = joinOps[0]?.pos ?? 0, secondAfter, ...rest } = params
      const cutOps = deleteOps(joinPos, rest.secondParagraph.content ?? emptyRichText)
      return normaliseSplit(['split', { ...rest, id: target, cutOps, newAfter: secondAfter }])
    }
    case 'paragraphs/move': {
      const { fromPath, fromAfter, toPath, toAfter, ...rest } = params
      return [kind, { ...rest, fromPath: toPath, fromAfter: toAfter, toPath: fromPath, toAfter: fromAfter }]
    }
  }
}

/** The operations that take a list back, to be applied in this order. */
export const invertOps = (ops: readonly ParagraphOp[]): ParagraphOp[] => ops.map(invertOp).reverse()

/** A split at the very end of a paragraph cuts nothing off: it is the same as inserting the new paragraph. */
export function normaliseSplit(op: ParagraphOp): ParagraphOp {
  if (op[0] !== 'split' || op[1].cutOps.length > 0) return op
  const { id, parentOrder, cutOps: _cutOps, secondParagraph, newAfter, ...rest } = op[1]
  return [
    'insert-paragraphs-after',
    { ...rest, after: standsBehind(id, newAfter), orderPath: parentOrder, paragraphs: [secondParagraph] },
  ]
}

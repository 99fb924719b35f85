import { defaultField } from '../places'
import { applyTextOps, isDelete, isInsert, shiftTextOps, splitTextOps } from '../text-ops'
import type { OpOf, TextMove, TextOp } from '../types'
import { carries, removes, withChanges } from './carried'
import { changeText, cutAt, isContent, joinAt, mergeAt, splitAt, textOf } from './joints'
import type { Rule } from './rule'
import { transformTextOps } from './text'

const growth = (ops: readonly TextOp[]) =>
  ops.reduce((sum, op) => sum + (isInsert(op) ? op.insert.length : isDelete(op) ? -op.delete.length : 0), 0)

export const changeAndChange: Rule<'change-content', 'change-content'> = (x, y, xFirst) => {
  const [, a] = x
  const [, b] = y
  if (a.id !== b.id || (a.field ?? defaultField) !== (b.field ?? defaultField)) return [[x], [y]]
  const [first, second] = xFirst ? [a, b] : [b, a]
  const rewritten = transformTextOps(first.textOps, second.textOps)
  const [forX, forY] = xFirst ? rewritten : [rewritten[1], rewritten[0]]
  return [changeText(x, forX), changeText(y, forY)]
}

export const changeAndSplit: Rule<'change-content', 'split'> = (x, y) => {
  const [, change] = x
  const [, split] = y
  if (change.id !== split.id || !isContent(change.field)) return [[x], [y]]
  const { before, after, offset } = splitTextOps(change.textOps, cutAt(split))
  const tail = applyTextOps(textOf(split.secondParagraph), after)
  return [[...changeText(x, before), ...changeText(x, after, split.secondParagraph.id)], [splitAt(split, offset, tail)]]
}

export const changeAndMerge: Rule<'change-content', 'merge'> = (x, y) => {
  const [, change] = x
  const [, merge] = y
  const joined = joinAt(merge)
  if (change.id === merge.secondParagraph.id) {
    const moved = isContent(change.field) ? changeText(x, shiftTextOps(change.textOps, joined), merge.target) : []
    const [, { secondParagraph }] = withChanges(y, x) as OpOf<'merge'>
    return [moved, [mergeAt(merge, joined, secondParagraph)]]
  }
  if (change.id !== merge.target || !isContent(change.field)) return [[x], [y]]
  return [[x], [mergeAt(merge, joined + growth(change.textOps))]]
}

/** Typing in a removed paragraph is gone with it, unless its text goes on elsewhere. */
export const changeAndRemove: Rule<'change-content', 'remove-paragraphs-after'> = (x, y) => {
  const [kind, { id, field = defaultField, textOps }] = x
  if (!removes(y, id)) return [[x], [y]]
  const [, remove] = withChanges(y, x) as typeof y
  const move = remove.goesOn?.find((each) => each.id === id && each.field === field)
  if (!move) return [[], [[y[0], remove]]]
  const { toId, toField, toPos } = move
  const isBehind = (other: TextMove) => other.toId === toId && other.toField === toField && other.toPos > toPos
  const goesOn = remove.goesOn?.map((other) =>
    isBehind(other) ? { ...other, toPos: other.toPos + growth(textOps) } : other,
  )
  return [
    [[kind, { ...x[1], id: toId, field: toField, textOps: shiftTextOps(textOps, toPos) }]],
    [[y[0], { ...remove, goesOn }]],
  ]
}

/** Text that went on in a paragraph before that was there is in it from its start. */
export const changeAndInsert: Rule<'change-content', 'insert-paragraphs-after'> = (x, y) => [
  [x],
  [carries(y, x[1].id) ? withChanges(y, x) : y],
]

/*
 * Rewrites two operations made on the same document so that each can follow the other, by looking
 * up a rule for their pair of kinds. The table holds a pair in one direction only, so the two are
 * put in the order of `kinds` first and the result is turned back afterwards. Whatever
 * `lostStarts` reports is taken out before that, and the stripped pair goes through the same
 * function again.
 */
import type { OpKind, ParagraphOp } from '../types'
import { endStart, lostStarts, withoutStarts } from './beats'
import { changeAndSet, setAndMerge, setAndRemove, setAndSet, setAndShift, setAndSplit } from './field-rules'
import {
  insertAndSplit,
  mergeAndMerge,
  removeAndMerge,
  removeAndSplit,
  splitAndMerge,
  splitAndSplit,
} from './joint-rules'
import { insertAndInsert, insertAndRemove, moveAndMove, removeAndRemove, shifted } from './order-rules'
import { type Rewritten, type Rule, swap } from './rule'
import { changeAndChange, changeAndInsert, changeAndMerge, changeAndRemove, changeAndSplit } from './text-rules'

const apart = (x: ParagraphOp, y: ParagraphOp): Rewritten => [[x], [y]]

/** The kinds in the order in which a rule takes them. */
const kinds = [
  'change-content',
  'set-fields',
  'insert-paragraphs-after',
  'remove-paragraphs-after',
  'paragraphs/move',
  'split',
  'merge',
] as const satisfies OpKind[]

type Rules = { [X in OpKind]?: { [Y in OpKind]?: Rule<X, Y> } }

/**
 * Each row begins at its own kind and runs to the last of `kinds`; earlier partners are in the
 * rows above. The optional types let a gap compile, so a pair left out for a new kind would fail
 * only when `transformPair` calls it.
 */
const rules: Rules = {
  'change-content': {
    'change-content': changeAndChange,
    'set-fields': changeAndSet,
    'insert-paragraphs-after': changeAndInsert,
    'remove-paragraphs-after': changeAndRemove,
    'paragraphs/move': apart,
    split: changeAndSplit,
    merge: changeAndMerge,
  },
  'set-fields': {
    'set-fields': setAndSet,
    'insert-paragraphs-after': setAndShift,
    'remove-paragraphs-after': setAndRemove,
    'paragraphs/move': setAndShift,
    split: setAndSplit,
    merge: setAndMerge,
  },
  'insert-paragraphs-after': {
    'insert-paragraphs-after': insertAndInsert,
    'remove-paragraphs-after': insertAndRemove,
    'paragraphs/move': shifted,
    split: insertAndSplit,
    merge: insertAndRemove,
  },
  'remove-paragraphs-after': {
    'remove-paragraphs-after': removeAndRemove,
    'paragraphs/move': shifted,
    split: removeAndSplit,
    merge: removeAndMerge,
  },
  'paragraphs/move': { 'paragraphs/move': moveAndMove, split: shifted, merge: shifted },
  split: { split: splitAndSplit, merge: splitAndMerge },
  merge: { merge: mergeAndMerge },
}

/**
 * Two operations made on the same document, each rewritten to follow the other. Whichever is applied first, both ways
 * end in the same document.
 */
export function transformPair(first: ParagraphOp, second: ParagraphOp): Rewritten {
  const [lost, lostToo] = lostStarts(first, second)
  if (lost.length + lostToo.length > 0) {
    // What `first` lost is ended in front of what `second` becomes, and the other way round.
    // `withoutStarts` has to leave nothing for the inner call to report, or the recursion wouldn't
    // end.
    const [forFirst, forSecond] = transformPair(withoutStarts(first, lost), withoutStarts(second, lostToo))
    return [
      [...lostToo.map(endStart), ...forFirst],
      [...lost.map(endStart), ...forSecond],
    ]
  }
  // With a merge (index 6) as `first` and a split (5) as `second`, the split becomes `x` and
  // `xFirst` is false. Equal kinds count as in order, so `first` stays `x`.
  const isInOrder = kinds.indexOf(first[0]) <= kinds.indexOf(second[0])
  const [x, y] = isInOrder ? [first, second] : [second, first]
  const rule = rules[x[0]]?.[y[0]] as (x: ParagraphOp, y: ParagraphOp, xFirst: boolean) => Rewritten
  const rewritten = rule(x, y, isInOrder)
  return isInOrder ? rewritten : swap(rewritten)
}

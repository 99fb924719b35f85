/*
 * Two writers change the same document at once. Each one's operations are rewritten so that they do the same on the
 * document that the other's have left, and both end with one text:
 *
 *     Ida:  "The cat."  →  inserts "big " at 4         Sam, at the same time:  inserts " sat" at 7
 *     Ida gets Sam's as " sat" at 11, Sam gets Ida's as it is: both read "The big cat sat."
 *
 * Every pair of kinds has a rule. The table in `rules.ts` names it; here is the file in which it stands:
 *
 *              change   set      insert   remove   move     split    merge
 *     change   text     field    text     text     apart    text     text
 *     set               field    field    field    field    field    field
 *     insert                     order    order    order    joint    order
 *     remove                              order    order    joint    joint
 *     move                                         order    order    order
 *     split                                                 joint    joint
 *     merge                                                          joint
 *
 * A rule takes its two operations as `x` and `y`, in the order of the table. `xFirst` says everywhere that `x` is the
 * first list's, the server's or a collaborator's; `y` is then the writer's own later work, which stands in front where
 * both want one place, and wins where both set one value.
 *
 * Before any of them comes `beats.ts`: two writers never leave one beat at two lines of the script.
 */
import { normaliseSplit } from '../invert'
import { squash } from '../squash'
import type { Batches, ParagraphOp } from '../types'
import { transformOps } from './operations'

export { transformTextOps } from './text'

/**
 * All operations in a row, what was typed letter by letter in one piece. Two that cancel out stay: somebody may already have
 * heard of the first, and what it did to their own work must be the same for everybody.
 */
function inOneList(batches: Batches): ParagraphOp[] {
  const ops: ParagraphOp[] = []
  for (const op of batches.flat()) {
    const last = ops.at(-1)
    const groups = last && squash(last, op)
    if (groups?.length === 1) ops.splice(-1, 1, ...groups.flat())
    else ops.push(normaliseSplit(op))
  }
  return ops
}

const batch = (ops: readonly ParagraphOp[]): Batches => (ops.length > 0 ? [ops] : [])

/**
 * Two lists of batches made on the same document, each rewritten to follow all of the other. The first is always what
 * the server or others did, the second always the client's own later work; every machine must call it so.
 */
export function transformBatches(first: Batches, second: Batches): [first: Batches, second: Batches] {
  const [forFirst, forSecond] = transformOps(inOneList(first), inOneList(second))
  return [batch(forFirst), batch(forSecond)]
}

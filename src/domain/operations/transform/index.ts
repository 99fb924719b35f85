import { normaliseSplit } from '../invert'
import { squash } from '../squash'
import type { Batches, ParagraphOp } from '../types'
import { transformOps } from './operations'

export { transformTextOp, transformTextOpOver, transformTextOps } from './text'

/** All operations in a row, what was typed letter by letter in one piece. */
function inOneList(batches: Batches): ParagraphOp[] {
  const ops: ParagraphOp[] = []
  for (const op of batches.flat()) {
    const last = ops.at(-1)
    const groups = last && squash(last, op)
    if (groups && groups.length < 2) ops.splice(-1, 1, ...groups.flat())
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

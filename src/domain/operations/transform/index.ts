import { normaliseSplit } from '../invert'
import type { Batches, ParagraphOp } from '../types'
import { transformLists } from './lists'
import { transformPair } from './rules'

export { transformTextOp, transformTextOpOver, transformTextOps } from './text'

/**
 * Two lists of batches made on the same document, each rewritten to follow all of the other. The first is always what
 * the server or others did, the second always the client's own later work; every machine must call it so.
 */
export function transformBatches(first: Batches, second: Batches): [first: Batches, second: Batches] {
  const flat = (batches: Batches) => batches.flat().map(normaliseSplit)
  const batches = (ops: readonly ParagraphOp[]) => (ops.length > 0 ? [ops] : [])
  const [forFirst, forSecond] = transformLists(flat(first), flat(second), transformPair)
  return [batches(forFirst), batches(forSecond)]
}

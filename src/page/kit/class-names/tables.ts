/*
 * Lays the compiled model out as typed arrays for lookups by index. Lists of counts become lists
 * of starting places, and the tails of lifted names become references into one pooled text. Arrays
 * that share a prefix in their names belong together and are read in parallel or through one
 * another.
 */
import type { CnConfig } from './config'
import { type CnModel, compileModel } from './model'

/** All that merging reads: flat arrays, no object of the configuration. */
export interface CnTables {
  GROUP_COUNT: number
  /**
   * The edges of node n run from entry n up to, but not including, entry n + 1, so there is one
   * entry more than nodes. `labelStart` does the same per edge for `labelText`.
   */
  edgeStart: Int32Array
  labelStart: Int32Array
  labelText: string
  edgeTarget: Int32Array
  nodeGroup: Int32Array
  nodeVlist: Int32Array
  vlistPat: Int32Array
  vlistOps: Int32Array
  /**
   * The pattern of each list. `vlistPat` then says where that pattern's tests lie in `vlistOps`.
   */
  vlistRef: Int32Array
  vlistGroup: Int32Array
  litAnchor: Int32Array
  litGroup: Int32Array
  /**
   * References into the pool, parallel to `litAnchor` and `litGroup`.
   */
  litPool: Int32Array
  /**
   * Two entries per text, its start and its length, so reference r is found at 2r and 2r + 1.
   */
  poolOffsets: Int32Array
  poolText: string
  adjGid: Int32Array
  /**
   * Indexed by position in `adjGid`, not by group number.
   */
  adjStart: Int32Array
  adjTgt: Int32Array
  patGid: Int32Array
  patTgt: Int32Array
  postfixLookupGroups: Int32Array
  customValidatorNames: readonly string[]
  orderSensitiveModifiers: string
}

export interface Compiled {
  tables: CnTables
  validatorImpls: ReadonlyMap<string, (text: string) => boolean>
  prefix: string | null | undefined
}

/** Counts as places: each entry begins where the one before it ends. */
function prefixSums(counts: readonly number[]): Int32Array {
  // Counts of 2, 0, 3 give 0, 2, 2, 5: an empty entry starts and ends at the same place, and the
  // last number is the total.
  const sums = new Int32Array(counts.length + 1)
  counts.forEach((count, index) => {
    sums[index + 1] = sums[index]! + count
  })
  return sums
}

/** The lifted names, one after the other; each tail's text is stored once. */
function layOutLiterals(attachments: readonly { anchor: number; group: number; tails: readonly string[] }[]) {
  const references = new Map<string, number>()
  const anchors: number[] = []
  const groups: number[] = []
  const pool: number[] = []
  const offsets: number[] = []
  let text = ''
  for (const { anchor, group, tails } of attachments)
    for (const tail of tails) {
      let reference = references.get(tail)
      if (reference === undefined) {
        // The size is read before the entry is added, so references count up from 0 in step with
        // the pairs in `offsets`.
        references.set(tail, (reference = references.size))
        offsets.push(text.length, tail.length)
        text += tail
      }
      anchors.push(anchor)
      groups.push(group)
      pool.push(reference)
    }
  return {
    litAnchor: Int32Array.from(anchors),
    litGroup: Int32Array.from(groups),
    litPool: Int32Array.from(pool),
    poolOffsets: Int32Array.from(offsets),
    poolText: text,
  }
}

const tablesOf = (model: CnModel): CnTables => ({
  GROUP_COUNT: model.G,
  edgeStart: prefixSums(model.edgeCounts),
  labelStart: prefixSums(model.edgeLabelLen),
  labelText: model.labelText,
  edgeTarget: Int32Array.from(model.edgeTargetActual),
  nodeGroup: Int32Array.from(model.nodeGroup),
  nodeVlist: Int32Array.from(model.nodeVlist),
  vlistPat: prefixSums(model.patCounts),
  vlistOps: Int32Array.from(model.patOps),
  vlistRef: Int32Array.from(model.listPat),
  vlistGroup: Int32Array.from(model.vlistGroup),
  ...layOutLiterals(model.attachments),
  adjGid: Int32Array.from(model.adjGid),
  adjStart: prefixSums(model.adjCnt),
  adjTgt: Int32Array.from(model.adjTgt),
  patGid: Int32Array.from(model.patGid),
  patTgt: Int32Array.from(model.patTgt),
  postfixLookupGroups: Int32Array.from(model.postfixLookup),
  customValidatorNames: model.customNames,
  orderSensitiveModifiers: model.orderSensitiveModifiers,
})

export function compileToTables(config: CnConfig): Compiled {
  const model = compileModel(config)
  return { tables: tablesOf(model), validatorImpls: model.impls, prefix: model.prefix }
}

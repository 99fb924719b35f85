/*
 * Writes the compiled model as the text of a module whose strings unpack into typed arrays when it
 * loads. Each number becomes one character, either directly through `packed` or as a signed
 * difference through `deltas`. The writers here and the readers inside the template are pairs:
 * `plain` and `sums` undo `packed`, `zigzag` undoes `deltas`. Changing one side, or swapping the
 * reader of a field, silently yields wrong tables.
 */
import type { CnConfig } from './config'
import { compileModel } from './model'

/** Small numbers become single characters, 0 being "0". */
const offset = 48
/**
 * Code units from here on are halves of pairs and don't survive alone when text is encoded as
 * UTF-8. The largest value that fits is therefore 55247.
 */
const firstSurrogate = 0xd800

const packed = (values: readonly number[]): string =>
  JSON.stringify(
    values
      .map((value) => {
        // Negative values are refused as well, so a list that uses -1 for none has to be shifted
        // or stored sparsely first.
        if (value < 0 || value + offset >= firstSurrogate) throw new Error(`cn compiler: unpackable value ${value}`)
        return String.fromCharCode(value + offset)
      })
      .join(''),
  )

/** Differences instead of values, with the sign in the last bit. */
const deltas = (values: readonly number[]): string =>
  packed(
    values.map((value, index) => {
      // The first value is taken as a difference from 0. The values 5, 7, 6 differ by 5, 2, -1 and
      // become 10, 4, 1; an odd code means a step down.
      const difference = value - (values[index - 1] ?? 0)
      return difference >= 0 ? 2 * difference : -2 * difference - 1
    }),
  )

function commonPrefix(one: string, other: string): string {
  let length = 0
  // Stops by itself when `other` is the shorter one, since its missing character is undefined and
  // equals nothing.
  while (length < one.length && one[length] === other[length]) length++
  return one.slice(0, length)
}

/** Each set: what its first and last tail begin with alike, then every tail without that. */
const packedSets = (sets: readonly (readonly string[])[]): string =>
  JSON.stringify(
    sets
      .map((set) => {
        // The tails are sorted, so whatever the first and last share, all between them share too.
        // `col` and `col-reverse` give the prefix `col`, then an empty tail and `-reverse`; the
        // empty one survives as two spaces in a row.
        const prefix = commonPrefix(set[0]!, set.at(-1)!)
        return [prefix, ...set.map((tail) => tail.slice(prefix.length))].join(' ')
      })
      .join('|'),
  )

/** The text of a module that rebuilds the tables from packed strings. */
export function compileToSource(config: CnConfig): string {
  const model = compileModel(config)
  // Only nodes that have a list are written, as ascending numbers with their list ids beside them;
  // the module fills the others with -1.
  const withList = model.nodeVlist.flatMap((list, node) => (list < 0 ? [] : [node]))
  // Edge targets aren't stored: the module works backwards from the last node, so the sizes of all
  // children are known. If node 0 has two edges and node 1 spans 3 nodes, they lead to 1 and 4.
  // `nodeGroup` is packed one higher, so that -1 becomes 0, and `plain` takes the 1 off again.
  return `// Written by \`write-tables.mjs\` from \`kit-config.ts\`; don’t edit.
const BASE = ${offset}

const plain = (text: string, less = 0): Int32Array =>
  Int32Array.from({ length: text.length }, (_, index) => text.charCodeAt(index) - BASE - less)

const sums = (text: string): Int32Array => {
  const result = new Int32Array(text.length + 1)
  plain(text).forEach((count, index) => {
    result[index + 1] = result[index]! + count
  })
  return result
}

const zigzag = (text: string): Int32Array => {
  let value = 0
  return plain(text).map((code) => (value += code % 2 ? -(code + 1) / 2 : code / 2))
}

const edgeStart = sums(${packed(model.edgeCounts)})
const nodeCount = edgeStart.length - 1

// Nodes are numbered before what lies below them, so the sizes of the subtrees say where each edge leads.
const edgeTarget = new Int32Array(edgeStart[nodeCount]!)
const size = new Int32Array(nodeCount).fill(1)
for (let node = nodeCount - 1; node >= 0; node--) {
  let child = node + 1
  for (let edge = edgeStart[node]!; edge < edgeStart[node + 1]!; edge++) {
    edgeTarget[edge] = child
    child += size[child]!
  }
  size[node] = child - node
}

const nodeVlist = new Int32Array(nodeCount).fill(-1)
const listIds = zigzag(${deltas(withList.map((node) => model.nodeVlist[node]!))})
zigzag(${deltas(withList)}).forEach((node, index) => {
  nodeVlist[node] = listIds[index]!
})

const sets = ${packedSets(model.sets)}.split('|').map((set) => {
  const [prefix, ...tails] = set.split(' ')
  return tails.map((tail) => prefix + tail)
})
const anchors = zigzag(${deltas(model.attachments.map(({ anchor }) => anchor))})
const groups = zigzag(${deltas(model.attachments.map(({ group }) => group))})
const setIds = zigzag(${deltas(model.attachments.map(({ set }) => set))})
const litAnchor: number[] = []
const litGroup: number[] = []
const litPool: number[] = []
const poolOffsets: number[] = []
const references = new Map<string, number>()
let poolText = ''
anchors.forEach((anchor, index) => {
  for (const tail of sets[setIds[index]!]!) {
    let reference = references.get(tail)
    if (reference === undefined) {
      references.set(tail, (reference = references.size))
      poolOffsets.push(poolText.length, tail.length)
      poolText += tail
    }
    litAnchor.push(anchor)
    litGroup.push(groups[index]!)
    litPool.push(reference)
  }
})

export default {
  GROUP_COUNT: ${model.G},
  edgeStart,
  labelStart: sums(${packed(model.edgeLabelLen)}),
  labelText: ${JSON.stringify(model.labelText)},
  edgeTarget,
  nodeGroup: plain(${packed(model.nodeGroup.map((group) => group + 1))}, 1),
  nodeVlist,
  vlistPat: sums(${packed(model.patCounts)}),
  vlistOps: plain(${packed(model.patOps)}),
  vlistRef: plain(${packed(model.listPat)}),
  vlistGroup: zigzag(${deltas(model.vlistGroup)}),
  litAnchor: Int32Array.from(litAnchor),
  litGroup: Int32Array.from(litGroup),
  litPool: Int32Array.from(litPool),
  poolOffsets: Int32Array.from(poolOffsets),
  poolText,
  adjGid: zigzag(${deltas(model.adjGid)}),
  adjStart: sums(${packed(model.adjCnt)}),
  adjTgt: zigzag(${deltas(model.adjTgt)}),
  patGid: plain(${packed(model.patGid)}),
  patTgt: plain(${packed(model.patTgt)}),
  orderSensitiveModifiers: ${JSON.stringify(model.orderSensitiveModifiers)},
  prefix: ${JSON.stringify(model.prefix)},
}
`
}

import { modifierKey, parseClass } from './parse-class'
import { builtIn, builtInNames } from './validators'

/** All that merging reads: flat arrays, no object of the configuration. */
export interface CnTables {
  prefix: string
  GROUP_COUNT: number
  edgeStart: Int32Array
  labelStart: Int32Array
  labelText: string
  edgeTarget: Int32Array
  nodeGroup: Int32Array
  nodeVlist: Int32Array
  vlistPat: Int32Array
  vlistOps: Int32Array
  vlistRef: Int32Array
  vlistGroup: Int32Array
  litAnchor: Int32Array
  litGroup: Int32Array
  litPool: Int32Array
  poolOffsets: Int32Array
  poolText: string
  adjGid: Int32Array
  adjStart: Int32Array
  adjTgt: Int32Array
  patGid: Int32Array
  patTgt: Int32Array
  orderSensitiveModifiers: string
}

const tests = builtInNames.map((name): ((text: string) => boolean) => builtIn[name])

/** How many results are kept. */
const cacheSize = 4000
/** Classes with values made at run time must not fill the memory. */
const knownClasses = 10_000

/** Finds the group of a class by one walk along the compressed trie. */
function groupFinder(tables: CnTables): (base: string) => number {
  const { edgeStart, labelStart, labelText, edgeTarget, nodeGroup, nodeVlist } = tables
  const { vlistPat, vlistOps, vlistRef, vlistGroup, litAnchor, litGroup, litPool, poolOffsets, poolText } = tables

  const literals = new Map<number, Map<string, number>>()
  litAnchor.forEach((anchor, index) => {
    const reference = litPool[index]! * 2
    const start = poolOffsets[reference]!
    const tail = poolText.slice(start, start + poolOffsets[reference + 1]!)
    const at = literals.get(anchor) ?? new Map<string, number>()
    literals.set(anchor, at)
    at.set(tail, litGroup[index]!)
  })
  // Where a list's groups begin: behind those of the lists before it.
  const groupStart: number[] = []
  let start = 0
  for (const pattern of vlistRef) {
    groupStart.push(start)
    start += vlistPat[pattern + 1]! - vlistPat[pattern]!
  }
  const byTest = (list: number, rest: string): number => {
    const pattern = vlistRef[list]!
    const first = vlistPat[pattern]!
    for (let at = first; at < vlistPat[pattern + 1]!; at++)
      if (tests[vlistOps[at]!]!(rest)) return vlistGroup[groupStart[list]! + at - first]!
    return -1
  }
  const search = (node: number, base: string, at: number): number => {
    if (at === base.length) return nodeGroup[node]!
    const atPart = node === 0 || base[at] === '-'
    const rest = atPart ? base.slice(node === 0 ? at : at + 1) : ''
    if (atPart) {
      const literal = literals.get(node)?.get(rest)
      if (literal !== undefined) return literal
    }
    for (let edge = edgeStart[node]!; edge < edgeStart[node + 1]!; edge++) {
      const from = labelStart[edge]!
      const length = labelStart[edge + 1]! - from
      if (labelText[from] !== base[at]) continue
      if (base.startsWith(labelText.slice(from, from + length), at)) {
        const deeper = search(edgeTarget[edge]!, base, at + length)
        if (deeper >= 0) return deeper
      }
      break
    }
    return atPart && nodeVlist[node]! >= 0 ? byTest(nodeVlist[node]!, rest) : -1
  }
  return (base) => {
    if (base.startsWith('[') && base.endsWith(']')) return -1
    return search(0, base, base[0] === '-' && base.length > 1 ? 1 : 0)
  }
}

/** Each group's own number and those that it makes void. */
function claims(tables: CnTables) {
  const plain: number[][] = Array.from({ length: tables.GROUP_COUNT }, (_, group) => [group])
  tables.adjGid.forEach((group, index) => {
    for (let at = tables.adjStart[index]!; at < tables.adjStart[index + 1]!; at++)
      plain[group]!.push(tables.adjTgt[at]!)
  })
  const withPostfix = plain.map((groups) => [...groups])
  tables.patGid.forEach((group, index) => {
    withPostfix[group]!.push(tables.patTgt[index]!)
  })
  return { plain, withPostfix }
}

/** One class list in which a later class has taken the place of each earlier one that sets the same. */
export function classMerger(tables: CnTables): (classes: string) => string {
  const groupOf = groupFinder(tables)
  const { plain, withPostfix } = claims(tables)
  const sensitive = new Set(tables.orderSensitiveModifiers.split(' '))
  const start = `${tables.prefix}:`

  /** What one class stands for: the same few thousand come again and again. */
  const known = new Map<string, { key: string; group: number; claims: readonly number[] } | null>()
  const read = (name: string) => {
    if (!name.startsWith(start)) return null
    const { modifiers, important, base, baseWithoutPostfix } = parseClass(name.slice(start.length))
    let postfix = baseWithoutPostfix !== undefined
    let group = groupOf(baseWithoutPostfix ?? base)
    if (group < 0 && postfix) {
      postfix = false
      group = groupOf(base)
    }
    if (group < 0) return null
    return { key: modifierKey(modifiers, important, sensitive), group, claims: (postfix ? withPostfix : plain)[group]! }
  }
  const merge = (classes: string): string => {
    const names = classes.trim().split(/\s+/)
    const claimed = new Map<string, Set<number>>()
    let result = ''
    for (let index = names.length - 1; index >= 0; index--) {
      const name = names[index]!
      let found = known.get(name)
      if (found === undefined) {
        if (known.size >= knownClasses) known.clear()
        known.set(name, (found = read(name)))
      }
      if (found) {
        let taken = claimed.get(found.key)
        if (!taken) claimed.set(found.key, (taken = new Set()))
        if (taken.has(found.group)) continue
        for (const group of found.claims) taken.add(group)
      }
      result = result === '' ? name : `${name} ${result}`
    }
    return result
  }

  // Two halves: when the newer one is full it becomes the older, whose rest is dropped.
  let newer = new Map<string, string>()
  let older = new Map<string, string>()
  return (classes) => {
    let result = newer.get(classes)
    if (result !== undefined) return result
    result = older.get(classes) ?? merge(classes)
    newer.set(classes, result)
    if (newer.size >= cacheSize / 2) {
      older = newer
      newer = new Map()
    }
    return result
  }
}

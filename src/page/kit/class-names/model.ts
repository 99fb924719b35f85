/*
 * Turns a configuration into flat lists of integers and texts, ready to be laid out as tables. The
 * trie over name pieces first loses its subtrees without tests, which become plain names; the rest
 * is rebuilt over single characters, and chains of these are squeezed into labelled edges. Only
 * then do lists, sets and groups get their final numbers. Many of the resulting lists are parallel
 * or are cut up by a list of counts, so a position carries meaning and none of them may be
 * reordered alone.
 */
import type { CnConfig } from './config'
import { type PartNode, readConfig } from './part-trie'

/** What a configuration is compiled to, before it is laid out in tables. Integers throughout. */
export interface CnModel {
  /** Number of groups. */
  G: number
  /**
   * One entry per node in the order of `compress`; `nodeGroup` and `nodeVlist` run parallel to it,
   * with -1 for none.
   */
  edgeCounts: number[]
  /**
   * One entry per edge, node after node. Nothing separates the labels in `labelText`, so only
   * these lengths tell them apart.
   */
  edgeLabelLen: number[]
  labelText: string
  nodeGroup: number[]
  nodeVlist: number[]
  /**
   * A pattern is a list's test numbers without their groups. The counts cut `patOps` into
   * patterns, and `listPat` names the pattern of each list.
   */
  patCounts: number[]
  patOps: number[]
  listPat: number[]
  vlistGroup: number[]
  sets: string[][]
  attachments: { anchor: number; group: number; tails: string[]; set: number }[]
  adjGid: number[]
  adjCnt: number[]
  adjTgt: number[]
  patGid: number[]
  patTgt: number[]
  orderSensitiveModifiers: string
  prefix: string
}

/** Names without tests below them, kept as texts beside the trie. */
type Literals = Map<PartNode, { tail: string; group: number }[]>

/**
 * Looks through the whole subtree: a single test far below is enough to keep a node in the trie.
 */
const isPure = (node: PartNode): boolean => node.validators.length === 0 && [...node.children.values()].every(isPure)

/** Takes the subtrees without tests out of the trie and hangs their names on the node above. */
function liftLiterals(root: PartNode): Literals {
  const literals: Literals = new Map()
  const collect = (node: PartNode, tail: string, into: { tail: string; group: number }[]): void => {
    // A node can be a name and also have names below it: `flex` with a child `col` gives both
    // `flex` and `flex-col`.
    if (node.group >= 0) into.push({ tail, group: node.group })
    for (const [part, child] of node.children) collect(child, `${tail}-${part}`, into)
  }
  const visit = (node: PartNode): void => {
    const lifted: { tail: string; group: number }[] = []
    // Walks a copy of the entries because pure children are deleted from the map on the way. A
    // lifted tail lacks the hyphen that joins it to its node: `lg` below `text` is stored as `lg`.
    for (const [part, child] of [...node.children]) {
      if (!isPure(child)) visit(child)
      else {
        collect(child, part, lifted)
        node.children.delete(part)
      }
    }
    if (lifted.length > 0) literals.set(node, lifted)
  }
  visit(root)
  return literals
}

interface CharNode {
  edges: Map<string, CharNode>
  group: number
  vlist: number
  literals: { tail: string; group: number }[]
}

const charNode = (): CharNode => ({ edges: new Map(), group: -1, vlist: -1, literals: [] })

const follow = (from: CharNode, text: string): CharNode => {
  // Reuses the characters already there and creates the missing ones, so names that begin alike
  // share their path.
  let current = from
  for (const character of text) {
    let next = current.edges.get(character)
    if (!next) current.edges.set(character, (next = charNode()))
    current = next
  }
  return current
}

type ValidatorList = [validator: number, group: number][]

/** The same trie over single characters; equal lists of tests are one. */
function characterTrie(root: PartNode, literals: Literals) {
  const lists: ValidatorList[] = []
  const ids = new Map<string, number>()
  const build = (part: PartNode, at: CharNode, isRoot: boolean): void => {
    at.group = part.group
    if (part.validators.length > 0) {
      // The key holds tests and groups in order, as in `3,7;5,7`, so lists that try the same tests
      // in another order stay separate.
      const key = part.validators.join(';')
      let id = ids.get(key)
      if (id === undefined) ids.set(key, (id = lists.push(part.validators) - 1))
      at.vlist = id
    }
    at.literals = literals.get(part) ?? []
    // The hyphen between pieces becomes a character of its own, except before the first piece.
    for (const [name, child] of part.children) build(child, follow(at, isRoot ? name : `-${name}`), false)
  }
  const trie = charNode()
  build(root, trie, true)
  return { trie, lists }
}

interface FlatNode {
  node: CharNode
  labels: string[]
}

/**
 * A node may vanish into an edge only if nothing ends, is tested or hangs there; otherwise its
 * data would be lost.
 */
const goesOn = ({ edges, group, vlist, literals }: CharNode) =>
  edges.size === 1 && group < 0 && vlist < 0 && literals.length === 0

/** Joins chains into one edge and numbers the nodes, each before what lies below it. */
function compress(trie: CharNode): FlatNode[] {
  const nodes: FlatNode[] = []
  const visit = (node: CharNode): void => {
    const flat: FlatNode = { node, labels: [] }
    nodes.push(flat)
    // Sorting makes the numbering independent of the order in which names were defined. Edges of
    // one node differ in their first character, so there are no ties.
    for (const [first, child] of [...node.edges].sort(([a], [b]) => a.charCodeAt(0) - b.charCodeAt(0))) {
      let label = first
      let end = child
      while (goesOn(end)) {
        const [character, next] = [...end.edges][0]!
        label += character
        end = next
      }
      flat.labels.push(label)
      // Visiting at once, not after the loop, puts a whole subtree directly behind its node. The
      // module written by `compileToSource` derives its edge targets from this order.
      visit(end)
    }
  }
  visit(trie)
  return nodes
}

/**
 * Compares code units, so the order doesn't depend on a locale.
 */
const byText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

export function compileModel(config: CnConfig): CnModel {
  const read = readConfig(config)
  // The lifting, an argument here, finishes before `characterTrie` starts, which therefore sees
  // the trie already pruned.
  const { trie, lists } = characterTrie(read.root, liftLiterals(read.root))
  const flat = compress(trie)

  const labels = flat.flatMap((node) => node.labels)

  // Lists of tests, in the order in which the nodes use them.
  const listOrder = [...new Set(flat.map(({ node }) => node.vlist).filter((id) => id >= 0))]
  const usedLists = listOrder.map((id) => lists[id]!)

  // Sorted so that the tails of one anchor and group stand side by side; the loop below compares
  // only with the last attachment. It also leaves each set's tails in text order, which the
  // shortening in `packedSets` needs.
  const litEntries = flat
    .flatMap(({ node }, anchor) => node.literals.map((literal) => ({ anchor, ...literal })))
    .sort((a, b) => a.anchor - b.anchor || a.group - b.group || byText(a.tail, b.tail))
  const sets: string[][] = []
  const setIds = new Map<string, number>()
  const attachments: CnModel['attachments'] = []
  for (const { anchor, group, tail } of litEntries) {
    // Sets are later joined with spaces and bars, so a tail holding either would be split in the
    // wrong place.
    if (/[| ]/.test(tail)) throw new Error(`cn compiler: tail contains delimiter: ${tail}`)
    const last = attachments.at(-1)
    if (last?.anchor === anchor && last.group === group) last.tails.push(tail)
    else attachments.push({ anchor, group, tails: [tail], set: -1 })
  }
  for (const attachment of attachments) {
    // Attachments with the same tails share one set, whatever their anchor or group.
    const key = attachment.tails.join(' ')
    let id = setIds.get(key)
    if (id === undefined) setIds.set(key, (id = sets.push(attachment.tails) - 1))
    attachment.set = id
  }
  // Must come before groups are numbered, since they take their numbers in this order.
  attachments.sort((a, b) => a.anchor - b.anchor || a.set - b.set)

  // Groups are numbered as the tables meet them; those that only conflicts name come last.
  const names = [...read.groupNames]
  const idOf = (name: string): number => {
    const found = names.indexOf(name)
    return found >= 0 ? found : names.push(name) - 1
  }
  // Registers every target before numbering starts, so that `names` no longer grows afterwards. A
  // group that only appears as a key of the conflicts, and is neither defined nor a target, gets
  // no number and its entry is ignored.
  for (const targets of Object.values(config.conflictingClassGroups)) targets.forEach(idOf)
  for (const targets of Object.values(config.conflictingClassGroupModifiers)) targets.forEach(idOf)
  const final = new Map<number, number>()
  // Gives the next free number at the first meeting: ids 9, 4, 9 become 0, 1, 0. The order of the
  // calls below thus decides the numbering.
  const number = (id: number): number => {
    if (id < 0) return -1
    if (!final.has(id)) final.set(id, final.size)
    return final.get(id)!
  }
  const vlistGroup = usedLists.flatMap((list) => list.map(([, group]) => number(group)))
  for (const attachment of attachments) attachment.group = number(attachment.group)
  const nodeGroup = flat.map(({ node }) => number(node.group))
  // Numbers what is left, so the numbers from 0 to `G` - 1 are all taken.
  for (const id of names.keys()) number(id)

  const patterns: number[][] = []
  const patternIds = new Map<string, number>()
  const listPat = usedLists.map((list) => {
    // Lists that differ only in their groups share a pattern: tests 3 and 5 leading to groups 7
    // and 8, or to 1 and 2, are both `3,5`. The groups stay apart in `vlistGroup`.
    const pattern = list.map(([validator]) => validator)
    const key = pattern.join()
    let id = patternIds.get(key)
    if (id === undefined) patternIds.set(key, (id = patterns.push(pattern) - 1))
    return id
  })

  const adjacency: { group: number; targets: number[] }[] = []
  const byPostfix: { group: number; target: number }[] = []
  // Ascending group numbers make `adjGid` and `patGid` ascending too. A group has at most one row
  // in `adjacency`, but one pair per target in `byPostfix`.
  const inOrder = names.map((name, id) => ({ name, group: number(id) })).sort((a, b) => a.group - b.group)
  for (const { name, group } of inOrder) {
    const targets = (config.conflictingClassGroups[name] ?? []).map((target) => number(idOf(target)))
    if (targets.length > 0) adjacency.push({ group, targets })
    for (const target of config.conflictingClassGroupModifiers[name] ?? [])
      byPostfix.push({ group, target: number(idOf(target)) })
  }
  return {
    G: names.length,
    edgeCounts: flat.map((node) => node.labels.length),
    edgeLabelLen: labels.map((label) => label.length),
    labelText: labels.join(''),
    nodeGroup,
    nodeVlist: flat.map(({ node }) => (node.vlist < 0 ? -1 : listOrder.indexOf(node.vlist))),
    patCounts: patterns.map((pattern) => pattern.length),
    patOps: patterns.flat(),
    listPat,
    vlistGroup,
    sets,
    attachments,
    adjGid: adjacency.map(({ group }) => group),
    adjCnt: adjacency.map(({ targets }) => targets.length),
    adjTgt: adjacency.flatMap(({ targets }) => targets),
    patGid: byPostfix.map(({ group }) => group),
    patTgt: byPostfix.map(({ target }) => target),
    orderSensitiveModifiers: config.orderSensitiveModifiers.join(' '),
    prefix: config.prefix,
  }
}

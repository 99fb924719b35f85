import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { mergeNameLists } from '#domain/name-lists'
import { textTogether } from '#domain/operations'
import { type Layout, type LayoutNode, layoutText, readLayout } from './layout'
import { insertPiece } from './layout-edits'

/** Two who fill one box find the words of both in it. */
function boxTogether(read: string, others: string, own: string): string {
  const text = textTogether(read, others, own)
  // One who takes back their words leaves nothing that parted them from others.
  if (own === '') return text.replace(/^ \/ | \/ $/g, '')
  const isLost = read === '' || text === own
  return isLost && !own.includes(others) && !others.includes(own) ? `${others} / ${own}` : text
}

/** Fields of which none is filled aren't there. */
const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> | undefined =>
  value === undefined || (typeof value === 'object' && value !== null && !Array.isArray(value))

/** An empty box has none. */
const isWords = (value: unknown): value is string | undefined => value === undefined || typeof value === 'string'

/** Names for the program, of which half would mean nothing. */
const unwritten: ReadonlySet<string> = new Set(['text-style', 'image-key', 'script-id', 'type', 'parent'])

function valueTogether(read: unknown, others: unknown, own: unknown, areWords = true): unknown {
  if (equal(read, own)) return others
  if (equal(read, others) || equal(others, own)) return own
  if (isRecord(others) && isRecord(own)) {
    const before = isRecord(read) ? read : undefined
    const keys = new Set([...Object.keys(others ?? {}), ...Object.keys(own ?? {})])
    const fields = [...keys].map((key) => {
      const isWritten = areWords && !unwritten.has(key)
      return [key, valueTogether(before?.[key], others?.[key], own?.[key], isWritten)] as const
    })
    const filled = fields.filter(([, value]) => value !== undefined)
    return own || filled.length > 0 ? Object.fromEntries(filled) : undefined
  }
  const isBox = areWords && isWords(read) && isWords(others) && isWords(own)
  return isBox ? boxTogether(read ?? '', others ?? '', own ?? '') || (own && '') : own
}

/** What one took away and the other one wrote in meanwhile is there again. */
function withWrittenIn(layout: Layout, read: Layout, others: Layout): Layout {
  return Object.keys(read).reduce((kept, id) => {
    const other = others[id]
    if (kept[id] || !other || equal(other.props, read[id]!.props)) return kept
    let top: Id = id
    while (read[top]!.parent !== null && !kept[read[top]!.parent!]) top = read[top]!.parent!
    const parent = read[top]!.parent
    const nodes: Record<Id, LayoutNode> = {}
    const take = (each: Id) => {
      nodes[each] = read[each]!
      for (const child of [...read[each]!.nodes, ...Object.values(read[each]!.linkedNodes)]) take(child)
    }
    take(top)
    return parent === null
      ? kept
      : insertPiece(kept, { id: top, nodes }, { parent, index: read[parent]!.nodes.indexOf(top) })
  }, layout)
}

/**
 * A page that two people composed after both had read it, with what each of them did; nothing where that makes no page,
 * as when both put one column into the other.
 */
export function layoutsTogether(read: Layout, theirs: Layout, mine: Layout): Layout | undefined {
  const others = withWrittenIn(theirs, read, mine)
  const own = withWrittenIn(mine, read, theirs)
  const ids = [...new Set([...Object.keys(others), ...Object.keys(own)])]
  const together = ids.flatMap((id): [Id, LayoutNode][] => {
    const [before, other, node] = [read[id], others[id], own[id]]
    if (!other || !node) return before ? [] : [[id, (other ?? node)!]]
    const nodes = [...(mergeNameLists(before?.nodes, other.nodes, node.nodes) ?? [])]
    return [[id, { ...(valueTogether(before, other, node) as LayoutNode), nodes }]]
  })
  return readLayout(layoutText(Object.fromEntries(together)))
}

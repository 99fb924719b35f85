import { type RevisionEntry, type RevisionOrder, revisionEntries } from './revision-order'

export type RevisionChange =
  { kind: 'name' | 'color'; from: string; to: string } | { kind: 'added' | 'removed'; label: string }

/**
 * A script's revisions with what another program made of them. It knows them by their places alone. Those that were
 * filed already stay as they are.
 */
export function mergeRevisionOrder(
  current: RevisionOrder,
  revised: RevisionOrder,
): { revisionOrder: RevisionOrder; changes: RevisionChange[] } {
  const [own, others] = [revisionEntries(current), revisionEntries(revised)]
  const changes: RevisionChange[] = []
  const merged = others.map((other, index): RevisionEntry => {
    const entry = own[index]
    if (!entry) {
      changes.push({ kind: 'added', label: other.label })
      return other
    }
    if (entry.locked) return entry
    if (entry.label !== other.label) changes.push({ kind: 'name', from: entry.label, to: other.label })
    if (other.color && entry.color !== other.color)
      changes.push({ kind: 'color', from: entry.color ?? '', to: other.color })
    return { ...entry, label: other.label, color: other.color ?? entry.color ?? 'white' }
  })
  for (const entry of own.slice(others.length)) {
    if (entry.locked) merged.push(entry)
    else changes.push({ kind: 'removed', label: entry.label })
  }
  const [start, ...order] = merged.map(({ id }) => id)
  const revisionOrder = { start: start!, order, entries: Object.fromEntries(merged.map((entry) => [entry.id, entry])) }
  return { revisionOrder: changes.length > 0 ? revisionOrder : current, changes }
}

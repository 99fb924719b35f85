/*
 * Works out what a script's revisions become once another program has handed back its own list,
 * and which changes to tell of. Both orders are flattened into lists, the entries are paired, and
 * the result is built in the other program's order under the ids used here. Moves and removals are
 * found afterwards by comparing that result with the old list.
 */
import type { Id } from '#domain/ids'
import { type RevisionEntry, type RevisionOrder, revisionEntries } from './revision-order'

export type RevisionChange =
  { kind: 'name' | 'color'; from: string; to: string } | { kind: 'added' | 'removed' | 'moved'; label: string }

/** Which of another program's revisions is which own one: by its number there, else by its name, else by its place. */
function pairRevisions(own: readonly RevisionEntry[], others: readonly RevisionEntry[]): Map<Id, RevisionEntry> {
  const pairs = new Map<Id, RevisionEntry>()
  const left = new Set(own)
  const isSame: ((entry: RevisionEntry, other: RevisionEntry) => boolean)[] = [
    ({ fdxId }, other) => fdxId !== undefined && fdxId === other.fdxId,
    ({ label }, other) => label.toLowerCase() === other.label.toLowerCase(),
    () => true,
  ]
  // Each rule runs over all the others before a weaker one starts, so a match by name can't take
  // an entry that a number would claim. The last rule hands out what is left in order, so an entry
  // stays unpaired just where the other list is longer.
  for (const is of isSame)
    for (const other of others) {
      const entry = pairs.has(other.id) ? undefined : [...left].find((each) => is(each, other))
      if (!entry) continue
      pairs.set(other.id, entry)
      left.delete(entry)
    }
  return pairs
}

/** A script's revisions with what another program made of them. Those that were filed already stay as they are. */
export function mergeRevisionOrder(
  current: RevisionOrder,
  revised: RevisionOrder,
): { revisionOrder: RevisionOrder; changes: RevisionChange[] } {
  const own = revisionEntries(current)
  // What was handed out from elsewhere isn't filed here.
  const others = revisionEntries(revised).map(({ locked: _filed, ...entry }): RevisionEntry => entry)
  const pairs = pairRevisions(own, others)
  const changes: RevisionChange[] = []
  const merged = others.map((other): RevisionEntry => {
    const entry = pairs.get(other.id)
    if (!entry) {
      changes.push({ kind: 'added', label: other.label })
      return other
    }
    // A filed entry keeps its name and colour but stands at the place of its counterpart, so it
    // can still count as moved.
    if (entry.locked) return entry
    if (entry.label !== other.label) changes.push({ kind: 'name', from: entry.label, to: other.label })
    if (other.color && entry.color !== other.color)
      changes.push({ kind: 'color', from: entry.color ?? '', to: other.color })
    // The id used here wins, because snapshots refer to entries by it.
    return { ...entry, ...other, id: entry.id, color: other.color ?? entry.color ?? 'white' }
  })
  const place = (id: Id) => merged.findIndex((entry) => entry.id === id)
  const kept = own.filter(({ id }) => place(id) >= 0).sort((a, b) => place(a.id) - place(b.id))
  const before = own.filter((entry) => kept.includes(entry))
  // Compares position by position: A, B, C that come back as C, A, B give three moves.
  for (const [index, entry] of kept.entries())
    if (entry !== before[index]) changes.push({ kind: 'moved', label: entry.label })
  own.forEach((entry, index) => {
    if (place(entry.id) >= 0) return
    // Goes in behind its old predecessor, or at the start where that isn't found. Since `merged`
    // grows as this runs, filed neighbours that are both gone keep their order.
    if (entry.locked) merged.splice(place(own[index - 1]?.id ?? '') + 1, 0, entry)
    else changes.push({ kind: 'removed', label: entry.label })
  })
  const [start, ...order] = merged.map(({ id }) => id)
  const revisionOrder = {
    start: start!,
    order,
    entries: Object.fromEntries(merged.map((entry) => [entry.id, entry])),
    ...(revised.fdxActive && { fdxActive: revised.fdxActive }),
  }
  // Without a recorded change the caller gets `current` itself back, even if numbers differ.
  return { revisionOrder: changes.length > 0 ? revisionOrder : current, changes }
}

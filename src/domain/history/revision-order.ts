import { revisionColors } from '#domain/document'
import { type Id, newId } from '#domain/ids'

/** A revision that a script is to have, or has had. */
export interface RevisionEntry {
  id: Id
  color?: string
  label: string
  /** Was filed already, here or in the program that the script came from: it can't be changed or taken away any more. */
  locked?: boolean
  /** Its number in the files of another program. */
  fdxId?: string
}

/** A script's revisions: the entry `start`, then those of `order`. */
export interface RevisionOrder {
  start: Id
  order: Id[]
  entries: Record<Id, RevisionEntry>
  /** The number of the one that another program was writing. */
  fdxActive?: string
}

/** All revisions in their order. One that somebody added while another changed the order stands behind the others. */
export const revisionEntries = ({ start, order, entries }: RevisionOrder): RevisionEntry[] =>
  [...new Set([start, ...order, ...Object.keys(entries)])].flatMap((id) => entries[id] ?? [])

/** The revision that follows another one: the first that nobody has filed where none is given, none behind the last. */
export function entryAfter(revisionOrder: RevisionOrder | undefined, id: Id | undefined): RevisionEntry | undefined {
  const entries = revisionOrder ? revisionEntries(revisionOrder) : []
  if (id === undefined) return entries.find(({ locked }) => !locked)
  const index = entries.findIndex((entry) => entry.id === id)
  return index < 0 ? undefined : entries[index + 1]
}

/**
 * What a page bears of its revision. Names from other programs say "Rev." themselves, and may have a date behind it, or
 * a place for one.
 */
export function revisionTitle(name: string, date?: string): string {
  const plain = name.replace(date ? /\s?\([\dmdy./-]+\)$/i : /\s?\([mdy/]+\)$/i, '')
  const title = /\brev(?:\.|ision\b)/i.test(plain) ? plain : `${plain} Rev.`
  return date ? `${title} (${date})` : title
}

const named = (color: string) => `${color[0]!.toUpperCase()}${color.slice(1)}`

/** White pages, then one revision for each colour. */
export function defaultRevisionOrder(): RevisionOrder {
  const entries = revisionColors.map((color): RevisionEntry => ({ id: newId(), color, label: named(color) }))
  const [start, ...order] = entries.map(({ id }) => id)
  return { start: start!, order, entries: Object.fromEntries(entries.map((entry) => [entry.id, entry])) }
}

import { type Document, type Paragraph, speechKinds } from '#domain/document'
import type { Id } from '#domain/ids'

const followers = new WeakMap<readonly Id[], ReadonlyMap<Id, Id | undefined>>()

/** What stands behind each paragraph of an order; the last one is there, too. */
function followersIn(order: readonly Id[]): ReadonlyMap<Id, Id | undefined> {
  const known = followers.get(order) ?? new Map(order.map((id, index) => [id, order[index + 1]]))
  followers.set(order, known)
  return known
}

export const standsIn = (order: readonly Id[], id: Id): boolean => followersIn(order).has(id)

/** What stands, or in an older version stood, behind a paragraph. */
export const followerOf = ({ order }: Pick<Document, 'order'>, id: Id): Id | undefined => followersIn(order).get(id)

const isSpoken = (paragraph: Paragraph | undefined) => speechKinds.has(paragraph?.kind ?? '')

/**
 * Whether a line has a mark for what is missing behind it: not where there is something new in its place, nor where a
 * locked page began with what is gone, which is marked there. The line before says that a speech goes on, though.
 */
export function missesNext(before: Paragraph | undefined, now: Paragraph | undefined, isNew: boolean): boolean {
  if (!before || before.id === now?.id) return false
  if (now?.lockedPage === undefined) return !isNew
  return before.lockedPage === undefined || (isSpoken(before) && !isSpoken(now))
}

const none: readonly Paragraph[] = []

/** Those behind it that aren't there any more. */
export function goneBehind(older: Document, id: Id, isThere: (id: Id) => boolean): readonly Paragraph[] {
  const gone: Paragraph[] = []
  for (let next = followerOf(older, id); next !== undefined && !isThere(next); next = followerOf(older, next))
    gone.push(older.paragraphs[next]!)
  return gone.length > 0 ? gone : none
}

/** The same right before it. */
export function goneBefore({ order, paragraphs }: Document, id: Id, isThere: (id: Id) => boolean): Paragraph[] {
  const before = order.slice(0, Math.max(0, order.indexOf(id)))
  return before.slice(before.findLastIndex(isThere) + 1).flatMap((gone) => paragraphs[gone] ?? [])
}

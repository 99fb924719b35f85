import type { Document, Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'

const followers = new WeakMap<Document, ReadonlyMap<Id, Id>>()

/** What stood behind a paragraph in an older version. */
export function followerOf(older: Document, id: Id): Id | undefined {
  let known = followers.get(older)
  if (!known) {
    known = new Map(older.order.slice(1).map((next, index) => [older.order[index]!, next]))
    followers.set(older, known)
  }
  return known.get(id)
}

const none: readonly Paragraph[] = []

/** Those behind it that aren't there any more. */
export function goneBehind(older: Document, id: Id, isThere: (id: Id) => boolean): readonly Paragraph[] {
  const gone: Paragraph[] = []
  for (let next = followerOf(older, id); next !== undefined && !isThere(next); next = followerOf(older, next))
    gone.push(older.paragraphs[next]!)
  return gone.length > 0 ? gone : none
}

/*
 * Copies a paragraph's id and whole text as a comment's anchor, and later checks that the text
 * moves stored since lead from that id to the paragraph where the text now stands.
 */
import { type AnchorCopy, findAnchor, reachedFrom, withMoves } from '#domain/comments'
import type { Document } from '#domain/document'
import { textMovesFrom } from '#server/comments/comments'
import type { House } from './house'

/** What was said of a paragraph has to be found as long as its words stand together, wherever they went. */
export function lostComment({ store, draftId, document }: House, comments: readonly AnchorCopy[]): string | undefined {
  const paragraphs = Object.values(document.paragraphs)
  for (const comment of comments) {
    const words = comment.content.text
    const home = paragraphs.find(({ content }) => content?.text.includes(words))
    // Words that were edited or split apart stand whole in no paragraph, so there is no place to
    // compare with.
    if (!home) continue
    const moves = withMoves(new Map(), textMovesFrom(store, draftId, [comment.id]))
    const place = findAnchor(comment, reachedFrom(comment.id, moves), (id) => document.paragraphs[id])
    if (place?.paragraphId !== home.id) return `the comment on ${words} isn't where they are, in ${home.id}`
  }
  return undefined
}

export function commentedParagraph(
  { order, paragraphs }: Document,
  choose: (limit: number) => number,
): AnchorCopy | undefined {
  const { id, content } = paragraphs[order[choose(order.length)]!]!
  // An empty text can't be an anchor: every text includes it, so lostComment would take the first
  // paragraph with content for its home.
  return content?.text ? { id, content: { text: content.text } } : undefined
}

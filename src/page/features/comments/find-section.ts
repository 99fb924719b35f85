/*
 * Hands the threads of the open document to the search, each as one part with the root's text
 * before its replies.
 */
import { threadsOf } from '#domain/comments'
import { event } from '#page/core'
import type { FindSection } from '../find'
import { belongsTo } from './place'

/** What people said is found too, and never replaced. */
export const findSection: FindSection = {
  label: 'Comments',
  icon: 'phosphor/chats-circle',
  order: 60,
  parts: ({ comments = {}, topic, draftInfo }, translate) => {
    const { options, mainDraftId } = draftInfo?.[topic[1] ?? ''] ?? {}
    // Threads of the main draft count only when the copy is set to show them.
    const own = Object.values(comments)
      .filter((comment) => comment !== undefined)
      .filter(belongsTo(topic, options?.mainComments && mainDraftId))
    return Array.from(threadsOf(own).values(), ({ id, root, replies }) => ({
      id,
      ownerId: id,
      title: translate('comments.one', 'Comment'),
      texts: [root, ...replies].map((comment) => ({ id: comment.id, kind: 'comment', content: comment.content })),
    }))
  },
  // The ownerId is the thread's id from `parts`, so a match in a reply opens its whole thread.
  show: (_match, { ownerId }) =>
    ownerId ? [event('select-comment-thread', { threadId: ownerId, fromList: true })] : [],
}

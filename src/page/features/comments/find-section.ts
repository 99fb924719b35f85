import { threadsOf } from '#domain/comments'
import type { FindSection } from '../find'

/** What people said is found too, and never replaced. */
export const findSection: FindSection = {
  label: 'Comments',
  icon: 'phosphor/chats-circle',
  order: 60,
  parts: ({ comments = {}, topic }, translate) => {
    const own = Object.values(comments)
      .filter((comment) => comment !== undefined)
      .filter(({ draftId }) => draftId === topic[1])
    return Array.from(threadsOf(own).values(), ({ id, root, replies }) => ({
      id,
      ownerId: id,
      title: translate('comments.one', 'Comment'),
      texts: [root, ...replies].map((comment) => ({ id: comment.id, kind: 'comment', content: comment.content })),
    }))
  },
  show: (_match, { ownerId }) => (ownerId ? [['select-comment-thread', { threadId: ownerId, fromList: true }]] : []),
}
